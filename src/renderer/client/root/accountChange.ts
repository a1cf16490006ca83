import { accountKeyPrefixes, GLOBAL_KEY_PREFIX } from '../../../contracts/host/persistedSlices.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { captureError } from '../../platform/errorReports.ts';
import type { RestoreReport } from '../account/restoreReport.ts';
import type { ClientModule } from '../clientModule.ts';
import { runAll } from '../lifecycle.ts';
import type { ClientPersistenceStore } from '../persistence/persistenceStore.ts';
import { persistenceSliceKey, sliceDescriptor } from '../persistence/sliceKeys.ts';
import type { PortCoordinator } from '../transport/portCoordinator.ts';
import type { SessionControl } from './session.ts';

export interface BootState {
  status: 'restoring' | 'ready' | 'failed';
  /** Rises by one with each account. */
  generation: number;
}

export interface AccountChanges {
  boot: CellView<BootState>;
  /** Leaves the account that was there, and brings up the new one. */
  enter(slot: string | null): Promise<void>;
}

export interface AccountChangesDeps {
  ports: Pick<PortCoordinator, 'beginIdentityChange' | 'completeIdentityChange' | 'failIdentityChange'>;
  control: SessionControl;
  persistence: Pick<ClientPersistenceStore, 'stage'>;
  modules: readonly ClientModule<object>[];
  restoreReport?: RestoreReport;
}

export function createAccountChanges(deps: AccountChangesDeps): AccountChanges {
  const { ports, control, persistence, modules } = deps;
  const boot = createCell<BootState>({ status: 'restoring', generation: 0 }, { name: 'boot' });
  let newest = 0;

  const restore = async (slot: string | null, isOvertaken: () => boolean) => {
    const prefixes = slot === null ? [] : accountKeyPrefixes(slot);
    // The ends of conversations and the copies of documents are large, and only the opened one is needed.
    const exclude =
      slot === null
        ? []
        : (['transcript-tails', 'documents'] as const).map((name) =>
            persistenceSliceKey(sliceDescriptor(name), slot),
          );
    const staged = persistence.stage({ include: [...prefixes, GLOBAL_KEY_PREFIX], exclude });
    try {
      await staged.loaded;
      // The modules are the next account's by now, and would take this one's data for its own.
      if (isOvertaken()) return;
      await Promise.all(modules.map(async ({ lifecycle }) => lifecycle.restore?.(slot)));
    } finally {
      staged.release();
    }
  };

  return {
    boot,
    async enter(slot) {
      const own = ++newest;
      const isOvertaken = () => own !== newest || control.session.isDisposed;
      const { generation } = boot.get();
      ports.beginIdentityChange();
      void control.leaveAccount();
      boot.set({ status: 'restoring', generation });
      const watched = deps.restoreReport?.begin(generation + 1);
      try {
        watched?.markStage('reset');
        runAll(modules.map(({ lifecycle }) => lifecycle.reset));
        control.enterAccount(slot);
        runAll(modules.map((module) => () => module.lifecycle.ask?.(slot)));
        watched?.markStage('slices');
        await restore(slot, isOvertaken);
        if (isOvertaken()) return;
      } catch (error) {
        captureError(error, { area: 'account-change' });
        if (isOvertaken()) return;
        watched?.reportFailed(error);
        ports.failIdentityChange();
        boot.set({ status: 'failed', generation });
        return;
      } finally {
        watched?.end();
      }
      ports.completeIdentityChange({ acceptPort: slot !== null });
      boot.set({ status: 'ready', generation: generation + 1 });
      if (slot !== null)
        runAll(
          modules.map(
            ({ lifecycle }) =>
              () =>
                lifecycle.connect?.(),
          ),
        );
    },
  };
}
