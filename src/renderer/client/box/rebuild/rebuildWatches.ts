import type { CellView } from '../../../../foundation/resources/cell.ts';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';
import { MINUTE_MS } from '../../../../foundation/timing/durations.ts';
import { createPollingPolicy } from '../../../../foundation/timing/polling.ts';
import { withoutAbsent } from '../../../../foundation/withoutAbsent.ts';
import type { ModuleDeps } from '../../clientModule.ts';
import { combineLifecycles } from '../../lifecycle.ts';
import type { BoxMigrationFeed } from '../boxMigration.ts';
import type { ConnectionSnapshot } from '../connection.ts';
import { foldRecreateStage, NO_RECREATE } from '../recreateStage.ts';
import type { ComputerRebuildStore } from './computerRebuild.ts';
import { createRebuildEscalationWatch } from './rebuildEscalation.ts';
import { createRebuildPresentationStore } from './rebuildPresentation.ts';
import { createPendingActionStallWatch } from './rebuildStall.ts';
import { updateRefusalStore } from './updateRefusalStore.ts';

const ESCALATION_MS = 3 * MINUTE_MS;

interface WatchDeps extends Pick<ModuleDeps, 'clock' | 'reports'> {
  rebuild: ComputerRebuildStore;
  migration: BoxMigrationFeed;
  connection: CellView<ConnectionSnapshot>;
}

/** All that follows a rebuild without steering it. */
export function createRebuildWatches({ rebuild, migration, connection, clock, reports }: WatchDeps) {
  const { lockSnapshots: lock, actionsSnapshots: actions } = rebuild;
  const watched = { lock, actions, monotonicNow: () => clock.monotonicNow() };
  const members = {
    computerRebuildEscalation: createRebuildEscalationWatch({
      ...watched,
      deadline: createDelayPolicy({ name: 'rebuild-escalation', delayMs: ESCALATION_MS, clock }),
      onEscalationTelemetry: reports.reportRebuildLifecycle,
    }),
    computerRebuildPresentation: createRebuildPresentationStore(watched),
    computerUpdateRefusal: updateRefusalStore(watched),
  };
  const stopStallWatch = createPendingActionStallWatch({
    ...watched,
    connection,
    polling: createPollingPolicy({ name: 'rebuild-stall', intervalMs: MINUTE_MS, leading: false, clock }),
    onStall: reports.reportRebuildLifecycle,
  });
  let stages = NO_RECREATE;
  const stopStageReports = lock.subscribe(() => {
    const { kind, stage, operationId } = lock.get();
    const migrationPhase = operationId && migration.snapshots.get().phase;
    const { state, report } = foldRecreateStage(stages, {
      kind,
      stage,
      nowMs: clock.now(),
      ...withoutAbsent({
        operationId: operationId ?? undefined,
        migrationPhase: migrationPhase ?? undefined,
      }),
    });
    stages = state;
    if (report) reports.reportBoxVisibility(report);
  });
  return {
    members,
    lifecycle: combineLifecycles(...Object.values(members), stopStallWatch, stopStageReports),
  };
}
