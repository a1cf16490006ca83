import type { MainEdgeHandlers } from '../hostArea.ts';
import type { BoxMigrationWatch } from './boxMigrationWatch.ts';
import type { BoxRecovery } from './connection/boxRecovery.ts';
import type { UpgradeSchedule } from './upgradeSchedule.ts';

export interface ComputerHandlerDeps {
  recovery: BoxRecovery;
  migration: Pick<BoxMigrationWatch, 'latest'>;
  upgradeSchedule: UpgradeSchedule;
  reconnect(): Promise<void>;
  /** Updates the box in place. */
  updateForeverBox(box: { id: string }): Promise<unknown>;
  emitUpdateComputerDispatched(requestId: string): void;
}

export const computerHandlers = ({
  recovery,
  migration,
  upgradeSchedule,
  reconnect,
  updateForeverBox,
  emitUpdateComputerDispatched,
}: ComputerHandlerDeps) =>
  ({
    getBoxMigrationStatus: async () => migration.latest(),
    forceRecreateComputer: recovery.forceRecreateComputer,
    forceReconnectGateway: reconnect,
    getComputerUpgradeSchedule: upgradeSchedule.get,
    scheduleComputerUpgrade: upgradeSchedule.schedule,
    rescheduleComputerUpgrade: upgradeSchedule.reschedule,
    cancelComputerUpgrade: upgradeSchedule.cancel,
    async updateComputer({ id, requestId, acknowledgeTerminalUpgradeSchedule = false }) {
      const recreating = recovery.recreateComputer({
        preserveData: true,
        acknowledgeTerminalUpgradeSchedule,
      });
      emitUpdateComputerDispatched(requestId);
      const outcome = await recreating;
      if (outcome.status !== 'dev-fallback') return outcome;
      await updateForeverBox({ id });
      return { status: 'dev-fallback-finished' };
    },
  }) satisfies Partial<MainEdgeHandlers>;
