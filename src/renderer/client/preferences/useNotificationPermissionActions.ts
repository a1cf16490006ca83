import { useAction } from '../actions/useAction.ts';
import { useClient } from '../useClient.tsx';

/** Asks the system to let the app notify, or leads the user to where that is decided. */
export function useNotificationPermissionActions() {
  const { notificationPermission } = useClient();
  const request = useAction(notificationPermission.request);
  const openSettings = useAction(notificationPermission.openSettings);
  return {
    request: request.dispatch,
    openSettings: openSettings.dispatch,
    isRequesting: request.isPending,
    isOpeningSettings: openSettings.isPending,
    failure: request.failure ?? openSettings.failure,
  };
}
