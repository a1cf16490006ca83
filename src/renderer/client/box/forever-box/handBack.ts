import { type HandBackTrigger, resolutionOf } from '../../../../contracts/coordinator/foreverBox.ts';
import { ClientError } from '../../../../foundation/resources/clientFailure.ts';
import { isServerHosted } from '../../roster/agentRow.ts';
import { failureCodes } from '../../transport/failureCodes.ts';
import type { CoordinatorSource } from '../../transport/source.ts';
import { type HandBackState, isSameHandoff } from './boxRecord.ts';
import type { BoxRecords, BoxRoster } from './boxRecords.ts';

export interface HandBackDeps {
  source: Pick<CoordinatorSource, 'handBackForeverBox'>;
  records: BoxRecords;
  roster: BoxRoster;
}

/** Gives a computer back to its Bot. A newer call takes the place of an older one, which then tells only its caller. */
export function handBack(
  { source, records, roster }: HandBackDeps,
  agentId: string,
  trigger: HandBackTrigger,
): Promise<void> {
  const record = records.open(agentId);
  const row = roster.snapshots.get().agentsById.get(agentId);
  const handoff = (isServerHosted(row) ? null : record.status?.handoff) ?? row?.boxHandoff ?? null;
  if (isServerHosted(row) && !handoff?.requestId) return Promise.resolve();

  const before = record.handBack;
  const previousTrigger =
    before.kind === 'pending' && isSameHandoff(before.handoff, handoff) ? before.trigger : null;
  if (previousTrigger === trigger && record.pendingHandBack) return record.pendingHandBack;

  const end = (state: HandBackState) => {
    record.pendingHandBack = null;
    record.handBack = state;
    records.publish(record);
  };
  const endedBy = (by: HandBackTrigger): HandBackState => ({
    kind: 'ended',
    handoff,
    resolution: resolutionOf(by),
    suppress: isSameHandoff(record.handoff, handoff),
  });
  const call: Promise<void> = source
    .handBackForeverBox({ id: agentId, trigger, ...(handoff && { requestId: handoff.requestId }) })
    .then(
      () => {
        if (record.pendingHandBack === call) end(endedBy(trigger));
      },
      (error: unknown) => {
        if (record.pendingHandBack !== call) throw error;
        // The call that this one replaced has probably settled it.
        if (error instanceof ClientError && error.failure.code === failureCodes.handoffStale)
          return end(endedBy(previousTrigger ?? trigger));
        end({ kind: 'failed', handoff });
        throw error;
      },
    );
  record.pendingHandBack = call;
  record.handBack = { kind: 'pending', handoff, trigger };
  records.publish(record);
  return call;
}
