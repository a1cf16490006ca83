import { useEffect, useRef, useState } from 'react';
import type { VncSessionReport, VncStall } from '../../../contracts/bridges/guestChannels.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { createPollingPolicy } from '../../../foundation/timing/polling.ts';
import { useHeldFor } from '../../client/box/useHeldFor.ts';
import { useClient } from '../../client/useClient.tsx';
import type { GuestHandle } from '../../platform/guests/openGuest.ts';
import { PAINTED_PROBE, paintedSizeOf, type ScreenSize } from './paintedProbe.ts';

const firstPictureWait = createDelayPolicy({ name: 'screen-first-picture', delayMs: 12_000 });
const probing = createPollingPolicy({ name: 'screen-painted-probe', intervalMs: 250 });

type Stage = 'connecting' | 'painted' | 'crashed';

/** Follows one page of a remote desktop, from loading to its first picture. Give `page` to a `VncPage` under `key`. */
export function useScreenStream(url: string | null, surface: 'preview' | 'overlay') {
  const { reports } = useClient();
  const ref = useRef<GuestHandle>(null);
  const [attempt, setAttempt] = useState(0);
  const key = `${attempt} ${url}`;
  const [reached, setReached] = useState<{ key: string; stage: Stage; size?: ScreenSize }>({
    key,
    stage: 'connecting',
  });
  if (reached.key !== key) setReached({ key, stage: 'connecting' });
  const stage = reached.key === key ? reached.stage : 'connecting';
  const isWaitOver = useHeldFor(url !== null && stage !== 'painted' ? key : null, firstPictureWait);

  useEffect(() => {
    if (url === null || stage !== 'connecting') return;
    const end = new AbortController();
    probing.start(async () => {
      // A page that is still loading can't answer, and one that has gone says so through `onGone`.
      const size = paintedSizeOf(await ref.current?.run(PAINTED_PROBE).catch(() => false));
      if (size && !end.signal.aborted) setReached({ key, stage: 'painted', size });
    }, end.signal);
    return () => end.abort();
  }, [url, stage, key]);

  const crash = (failCode: string) => () => {
    reports.reportVncSession({ surface, phase: 'failed', failCode });
    setReached({ key, stage: 'crashed' });
  };
  return {
    key,
    isPainted: stage === 'painted',
    size: stage === 'painted' ? reached.size : undefined,
    isCrashed: stage === 'crashed',
    isWaitOver,
    retry: () => setAttempt((count) => count + 1),
    page: {
      ref,
      onSession({ phase, clean }: VncSessionReport) {
        const isUp = phase !== 'rfb_disconnect';
        reports.reportVncSession({ surface, phase: isUp ? 'connected' : 'disconnected', clean });
        if (!isUp) setReached({ key, stage: 'connecting' });
      },
      onStall: (stall: VncStall) => reports.reportVncLiveness(stall),
      onLoadFailed: crash('load-failed'),
      onGone: crash('gone'),
    },
  };
}
