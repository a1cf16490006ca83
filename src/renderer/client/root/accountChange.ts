import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { captureError } from '../../platform/errorReports.ts';
import type { ClientModule } from '../clientModule.ts';
import { runAll } from '../lifecycle.ts';
import type { ClientPersistenceStore } from '../persistence/persistenceStore.ts';
import { accountKeyPrefixes, GLOBAL_KEY_PREFIX } from '../persistence/sliceKeys.ts';
import type { PortCoordinator } from '../transport/portCoordinator.ts';
import type { SessionControl } from './session.ts';

export interface BootState {
  status: 'restoring' | 'ready' | 'failed';
  /** One more with each account. */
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
}

export function createAccountChanges(deps: AccountChangesDeps): AccountChanges {
  const { ports, control, persistence, modules } = deps;
  const boot = createCell<BootState>({ status: 'restoring', generation: 0 }, { name: 'boot' });
  let newest = 0;

  const restore = async (slot: string | null) => {
    const prefixes = slot === null ? [] : accountKeyPrefixes(slot);
    const staged = persistence.stage({ include: [...prefixes, GLOBAL_KEY_PREFIX], exclude: [] });
    try {
      await staged.loaded;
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
      control.leaveAccount();
      boot.set({ status: 'restoring', generation });
      try {
        runAll(modules.map(({ lifecycle }) => lifecycle.reset));
        control.enterAccount(slot);
        await restore(slot);
        if (isOvertaken()) return;
      } catch (error) {
        captureError(error, { area: 'account-change' });
        if (isOvertaken()) return;
        ports.failIdentityChange();
        boot.set({ status: 'failed', generation });
        return;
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
