import { useMemo } from 'react';
import { useStore, useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import { useClient } from '../../useClient.tsx';
import { isRebuild } from './lockState.ts';

export function useComputerRebuild() {
  const store = useClient().computerRebuild;
  const actions = useStore(store.actionsSnapshots);
  return useMemo(() => {
    const { pendingKind, updateRefusal: _, ...facts } = actions;
    return {
      ...facts,
      update: () => void store.updateComputer(),
      reset: store.resetComputer,
      recover: store.recoverComputer,
      dismissFailure: store.dismissFailure,
      isUpdatePending: pendingKind === 'update',
      isResetPending: pendingKind === 'reset',
      isRecoverPending: pendingKind === 'recover',
    };
  }, [store, actions]);
}

export function useComputerRebuildPresentation() {
  const { snapshots, continueInBackground, restoreForeground, holdReconnectDialogOnScreen } =
    useClient().computerRebuildPresentation;
  const { surface } = useStore(snapshots);
  return useMemo(
    () => ({ surface, continueInBackground, restoreForeground, holdReconnectDialogOnScreen }),
    [surface, continueInBackground, restoreForeground, holdReconnectDialogOnScreen],
  );
}

/** While the box is built anew, nothing is sent. A mere wait for the connection lets prompts queue as usual. */
export const useIsRebuildLocked = (): boolean =>
  useStoreSelector(useClient().computerRebuild.lockSnapshots, ({ kind }) => isRebuild(kind));
