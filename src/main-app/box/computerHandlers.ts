import type { MainEdgeHandlers } from '../hostArea.ts';
import type { BoxRecovery } from './connection/boxRecovery.ts';

export interface ComputerHandlerDeps {
  recovery: Pick<BoxRecovery, 'recreateComputer'>;
  /** Updates the box in place. */
  updateForeverBox(box: { id: string }): Promise<unknown>;
  emitUpdateComputerDispatched(requestId: string): void;
}

export const computerHandlers = ({
  recovery,
  updateForeverBox,
  emitUpdateComputerDispatched,
}: ComputerHandlerDeps) =>
  ({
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
