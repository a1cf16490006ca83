import { useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { useClient } from '../../client/useClient.tsx';
import type { Reports } from '../../client/telemetry/reports.ts';

type SessionReport = Parameters<Reports['reportVncSession']>[0];

/** Reports how a remote desktop's connection fares. `key` names the connection. */
export function useScreenReports({
  surface,
  url,
  key,
  isReused,
}: {
  surface: 'preview' | 'overlay';
  url: string | null;
  key: string;
  /** The connection was kept from the last time. Only the value at its start counts. */
  isReused: boolean;
}) {
  const { reports, clock } = useClient();
  const session = useRef({ openedAtMs: 0, connectedAtMs: null as number | null, isReused: false });
  const report = (fields: Omit<SessionReport, 'surface'>) => {
    const vncHost = url === null ? undefined : URL.parse(url)?.hostname;
    reports.reportVncSession({ surface, ...(vncHost !== undefined && { vncHost }), ...fields });
  };
  const begin = useEffectEvent(() => {
    session.current = { openedAtMs: clock.monotonicNow(), connectedAtMs: null, isReused };
    report({ phase: 'open', reused: isReused });
  });
  useLayoutEffect(() => {
    if (url !== null) begin();
  }, [key, url]);
  const sinceOpen = () => ({
    sinceOpenMs: clock.monotonicNow() - session.current.openedAtMs,
    reused: session.current.isReused,
  });
  return {
    connected(clean: boolean) {
      session.current.connectedAtMs = clock.monotonicNow();
      report({ phase: 'connected', clean, ...sinceOpen() });
    },
    disconnected(clean: boolean) {
      const { connectedAtMs } = session.current;
      session.current.connectedAtMs = null;
      const durationMs = connectedAtMs === null ? undefined : clock.monotonicNow() - connectedAtMs;
      report({
        phase: 'disconnected',
        clean,
        ...sinceOpen(),
        ...(durationMs !== undefined && { durationMs }),
      });
    },
    failed: (failCode: string) => report({ phase: 'failed', failCode, ...sinceOpen() }),
  };
}

function focusOwner(): 'screen' | 'page' | 'none' {
  const focused = document.activeElement;
  if (focused === null || focused === document.body) return 'none';
  return focused.closest('.tamb-computer-screen') ? 'screen' : 'page';
}

/** Reports whether the keys of a user who has taken control ever reached the screen. */
export function useScreenFocusReport(hasInput: boolean): void {
  const { reports } = useClient();
  useEffect(() => {
    if (!hasInput) return;
    let hasLanded = false;
    const tell = (owner: ReturnType<typeof focusOwner>) =>
      reports.reportVncSession({
        surface: 'overlay',
        phase: 'focus',
        focusOwner: owner,
        focusLanded: hasLanded,
      });
    // The page gets no other event when the focus goes into a frame.
    const look = () => {
      if (hasLanded || focusOwner() !== 'screen') return;
      hasLanded = true;
      tell('screen');
    };
    addEventListener('blur', look);
    return () => {
      removeEventListener('blur', look);
      if (!hasLanded) tell(focusOwner());
    };
  }, [reports, hasInput]);
}
