import { useEffect, useEffectEvent, useLayoutEffect, useMemo, useRef, useState } from 'react';
import type { VncSessionReport, VncStall } from '../../../contracts/bridges/guestChannels.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { createPollingPolicy } from '../../../foundation/timing/polling.ts';
import { useHeldFor } from '../../client/box/useHeldFor.ts';
import { useClient } from '../../client/useClient.tsx';
import type { GuestHandle } from '../../platform/guests/openGuest.ts';
import { computerFramesOf } from '../frames/computerFrames.ts';
import { RECONNECT_SCRIPT } from '../teach/injectedScript.ts';
import { PAINTED_PROBE, paintedSizeOf, type ScreenSize } from './paintedProbe.ts';
import { useScreenReports } from './useScreenReports.ts';
import { RETRIES, useScreenRetry } from './useScreenRetry.ts';

const firstPictureWait = createDelayPolicy({ name: 'screen-first-picture', delayMs: 12_000 });
const stallWait = createDelayPolicy({ name: 'screen-stall', delayMs: 3_000 });
const probing = createPollingPolicy({ name: 'screen-painted-probe', intervalMs: 250 });

/** `stalled`: the connection has gone silent, and begins anew behind the last picture. */
type Stage = 'connecting' | 'painted' | 'stalled' | 'crashed';

/**
 * Follows the page of a remote desktop, from loading to its first picture, and loads it anew when none comes. Give
 * `page` to a `VncPage` under `key`.
 */
export function useScreenStream(
  { agentId, url }: { agentId: string; url: string | null },
  surface: 'preview' | 'overlay',
  isVisible = true,
) {
  const client = useClient();
  const { reports } = client;
  const frames = computerFramesOf(client);
  const ref = useRef<GuestHandle>(null);
  /** `since`: the first attempt since the user last asked for one. */
  const [attempts, setAttempts] = useState({ latest: 0, since: 0 });
  const key = `${attempts.latest} ${url}`;
  const trial = `${attempts.since} ${url}`;
  const begin = (): { key: string; stage: Stage; size?: ScreenSize } => {
    // A connection that was kept goes on with its picture.
    const size = url === null ? undefined : frames.held.read(url)?.size;
    return size ? { key, stage: 'painted', size } : { key, stage: 'connecting' };
  };
  const [reached, setReached] = useState(begin);
  if (reached.key !== key) setReached(begin());
  const stage = reached.key === key ? reached.stage : 'connecting';
  const isStallOver = useHeldFor(stage === 'stalled' ? key : null, stallWait);
  const isPainted = stage === 'painted' || (stage === 'stalled' && !isStallOver);

  const session = useScreenReports({ surface, url, key, isReused: stage === 'painted' });
  const keeper = useMemo(() => frames.keeperOf(agentId), [frames, agentId]);
  useLayoutEffect(() => () => keeper.leave(), [keeper]);
  useLayoutEffect(
    () => keeper.noteSize(stage === 'painted' ? reached.size : undefined),
    [keeper, stage, reached],
  );

  const [crashedTrial, setCrashedTrial] = useState<string | null>(null);
  const isCrashed = !isPainted && crashedTrial === trial;
  const isWaitOver = useHeldFor(url !== null && isVisible && !isPainted ? trial : null, firstPictureWait);

  useEffect(() => {
    if (url === null || stage === 'painted' || stage === 'crashed') return;
    const end = new AbortController();
    probing.start(async () => {
      // A page that is still loading can't answer, and one that has gone says so through `onGone`.
      const size = paintedSizeOf(await ref.current?.run(PAINTED_PROBE).catch(() => false));
      if (!size || end.signal.aborted) return;
      setCrashedTrial(null);
      setReached({ key, stage: 'painted', size });
    }, end.signal);
    return () => end.abort();
  }, [url, stage, key]);

  const pace = stage === 'crashed' ? RETRIES.lostPage : RETRIES.mutePage;
  useScreenRetry(isVisible && (isCrashed || isWaitOver) ? pace : null, () =>
    setAttempts(({ latest, since }) => ({ latest: latest + 1, since })),
  );

  const crash = (failCode: string) => () => {
    if (!isCrashed) session.failed(failCode);
    setCrashedTrial(trial);
    setReached({ key, stage: 'crashed' });
  };
  const reconnect = () => {
    const begun = ref.current?.run(RECONNECT_SCRIPT).catch(() => {});
    void begun?.then(() =>
      setReached((before) => (before.key === key ? { ...before, stage: 'stalled' } : before)),
    );
  };
  // The connection may have died without notice, and a user who only watches would go on seeing its last picture.
  const onOnline = useEffectEvent(() => stage === 'painted' && reconnect());
  useEffect(() => {
    const listener = () => void onOnline();
    addEventListener('online', listener);
    return () => removeEventListener('online', listener);
  }, []);
  const retry = () => setAttempts(({ latest }) => ({ latest: latest + 1, since: latest + 1 }));
  return {
    key,
    isPainted,
    size: isPainted ? reached.size : undefined,
    isCrashed,
    isWaitOver,
    retry,
    page: {
      ref,
      keeper,
      onSession({ phase, clean }: VncSessionReport) {
        const isUp = phase !== 'rfb_disconnect';
        session[isUp ? 'connected' : 'disconnected'](clean);
        if (!isUp) setReached({ key, stage: 'connecting' });
      },
      onStall(stall: VncStall) {
        reports.reportVncLiveness(stall);
        reconnect();
      },
      // The next document has to paint anew.
      onClosed: () => setReached({ key, stage: 'connecting' }),
      onReturned: retry,
      onPasskeyStalled: () => session.failed('passkey-stalled'),
      onLoadFailed: crash('load-failed'),
      onGone: crash('gone'),
    },
  };
}
