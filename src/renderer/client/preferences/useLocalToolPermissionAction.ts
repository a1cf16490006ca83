import { useAction } from '../actions/useAction.ts';
import { useClient } from '../useClient.tsx';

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
