import { Code, ConnectError } from '@connectrpc/connect';
import { MINUTE_MS } from '../../foundation/timing/durations.ts';
import { isCredentialRefusal, type LineAccess } from './backendLine.ts';
import { FILE_BUDGET_MS, KEEP_ALIVE_MS, type ProviderTiming } from './providerTiming.ts';
import { repliesOf } from './responseFrames.ts';
import { sendReplies, type Submitter } from './submit.ts';

const PAUSE_MS = MINUTE_MS;

export interface KeepAlivesDeps {
  line: LineAccess;
  /** Ids of the requests in the backlog, and of those whose answers are queued. */
  waitingIds(): string[];
  submitting: Submitter['submitting'];
  isRunning(requestId: string): boolean;
  cancelledIds: Set<string>;
  timing: ProviderTiming;
}

/** Tells the backend of the requests that this computer holds and has said nothing of for a while. */
export function createKeepAlives(deps: KeepAlivesDeps) {
  const { line, cancelledIds, timing } = deps;
  const { clock } = timing;
  const dueAt = new Map<string, number>();
  let pausedUntil = Number.NEGATIVE_INFINITY;

  const submittingIds = () => deps.submitting()?.batch.map(({ requestId }) => requestId) ?? [];
  const heldIds = () => new Set([...deps.waitingIds(), ...submittingIds()]);
  const keepAliveEligibleIds = (now: number) => {
    // An answer that can't get through shouldn't keep its requester waiting for ever.
    const isStuck = now - (deps.submitting()?.since ?? now) >= FILE_BUDGET_MS;
    return [
      ...heldIds()
        .difference(cancelledIds)
        .difference(new Set(isStuck ? submittingIds() : [])),
    ];
  };
  const noteHeard = (requestIds: readonly string[]) => {
    for (const requestId of requestIds) dueAt.set(requestId, clock.monotonicNow() + KEEP_ALIVE_MS);
  };

  return {
    noteHeard,
    async sendKeepAlives() {
      const used = line.proven();
      if (!used) return;
      const held = heldIds();
      for (const marks of [dueAt, cancelledIds])
        for (const id of marks.keys()) if (!held.has(id) && !deps.isRunning(id)) marks.delete(id);
      const now = clock.monotonicNow();
      if (now < pausedUntil) return;
      const ids = keepAliveEligibleIds(now).filter((id) => (dueAt.get(id) ?? now) <= now);
      if (ids.length === 0) return;
      const frames = ids.flatMap((requestId) => repliesOf({ kind: 'messages-accepted', requestId }));
      try {
        await timing.control.run((signal) => sendReplies(used, frames, signal));
        noteHeard(ids);
      } catch (error) {
        if (isCredentialRefusal(error)) line.rejectCredential(used);
        else if (ConnectError.from(error).code === Code.ResourceExhausted)
          pausedUntil = clock.monotonicNow() + PAUSE_MS;
      }
    },
  };
}
