import type { ArgsOf } from '../../../../contracts/host/mainEdge.ts';
import type { Clock, Handle } from '../../../../foundation/clock.ts';
import { MINUTE_MS } from '../../../../foundation/timing/durations.ts';
import { createKeyedTtlPolicy } from '../../../../foundation/timing/keyedTtl.ts';
import { reportOutcome } from '../../../platform/errorReports.ts';
import type { DesktopClient } from '../../transport/desktopClient.ts';

type AccessRequest = ArgsOf<'nudgeOnePasswordAccessRequest'>;

const NUDGE_GAP_MS = 1000;

interface DecisionWatchDeps {
  desktop: Pick<DesktopClient, 'nudgeOnePasswordAccessRequest'>;
  clock: Clock;
  subscribeWindowFocus(listener: () => void): () => void;
}

/** The user decides in another app. When they are back, the backend is asked to look for the decision. */
export function createOnePasswordDecisionWatch({ desktop, clock, subscribeWindowFocus }: DecisionWatchDeps) {
  const lifetime = createKeyedTtlPolicy({ name: 'onepassword-decision-watch', ttlMs: 10 * MINUTE_MS, clock });
  const watched = new Map<string, { request: AccessRequest; timer: Handle }>();
  const nudgedAtMs = new Map<string, number>();
  let stopListening: (() => void) | null = null;

  function nudge(request: AccessRequest) {
    const nowMs = clock.monotonicNow();
    if (nowMs - (nudgedAtMs.get(request.accessRequestId) ?? -Infinity) < NUDGE_GAP_MS) return;
    nudgedAtMs.set(request.accessRequestId, nowMs);
    reportOutcome('onepassword-nudge', desktop.nudgeOnePasswordAccessRequest(request));
  }

  function release(id: string) {
    watched.get(id)?.timer.dispose();
    watched.delete(id);
    if (watched.size > 0) return;
    stopListening?.();
    stopListening = null;
    nudgedAtMs.clear();
  }
  return {
    nudge,
    watch(request: AccessRequest) {
      const id = request.accessRequestId;
      watched.set(id, { request, timer: lifetime.arm(id, () => release(id)) });
      stopListening ??= subscribeWindowFocus(() => watched.forEach((each) => nudge(each.request)));
    },
    dispose: () => [...watched.keys()].forEach(release),
  };
}
