import { invariant } from '../../../foundation/errors/invariant.ts';
import { type LazyModule, lazyModule } from '../../platform/lazyModule.tsx';
import type { ModuleDeps } from '../clientModule.ts';
import { useClient } from '../useClient.tsx';
import type { UpdateStores } from './updateStores.ts';

type LazyUpdateStoresDeps = Pick<ModuleDeps, 'desktop' | 'reports' | 'clock'>;

/** The stores about updates, which load on first use: a window's first second shows nothing of them. */
export interface LazyUpdateStores extends LazyModule<UpdateStores> {
  noteReconnect(): void;
  dispose(): void;
}

export function createLazyUpdateStores(deps: LazyUpdateStoresDeps): LazyUpdateStores {
  let isDisposed = false;
  const stores = lazyModule(async () => {
    const made = (await import('./updateStores.ts')).createUpdateStores(deps);
    if (isDisposed) made.dispose();
    return made;
  });
  return {
    ...stores,
    noteReconnect: () => void stores.peek()?.updateStatus.noteReconnect(),
    dispose() {
      isDisposed = true;
      stores.peek()?.dispose();
    },
  };
}

/** For what is drawn once the stores are there. */
export function useUpdates(): UpdateStores {
  const stores = useClient().updates.peek();
  invariant(stores, 'useUpdates: the stores about updates have not loaded');
  return stores;
}
