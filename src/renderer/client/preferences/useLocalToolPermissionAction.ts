import { useAction } from '../actions/useAction.ts';
import { useClient } from '../useClient.tsx';

// LATER(local-tools): the setting that chooses the permission.
export function useLocalToolPermissionAction() {
  const { localToolPermission } = useClient();
  const { run, dispatch, isPending, pendingArgs, failure } = useAction(localToolPermission.setPermission);
  return {
    setPermission: run,
    dispatchPermission: dispatch,
    isPending,
    pendingPermission: pendingArgs?.[0] ?? null,
    failure,
  };
}
