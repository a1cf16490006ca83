import { useEffect } from 'react';
import { useAction } from '../../../../client/actions/useAction.ts';
import { useNotificationPermissionActions } from '../../../../client/preferences/useNotificationPermissionActions.ts';
import { useClient } from '../../../../client/useClient.tsx';
import { useStoreSelector } from '../../../../platform/stores/useStoreSelector.ts';
import { shownValue } from '../../../../../foundation/resources/readState.ts';

/** Notifications are on when both the app's own switch and the system let them through. */
export function useNotificationsSwitch() {
  const { notificationPreferences, notificationPermission } = useClient();
  useEffect(() => {
    void notificationPreferences.load();
    void notificationPermission.load();
  }, [notificationPreferences, notificationPermission]);
  const preferences = useStoreSelector(notificationPreferences.snapshots, shownValue);
  const permission = useStoreSelector(notificationPermission.snapshots, shownValue);
  const system = useNotificationPermissionActions();
  const save = useAction(notificationPreferences.set);

  const isDenied = permission?.status === 'denied';
  const isAllowed = permission?.status === 'granted' || permission?.status === 'unknown';
  return {
    isOn: isAllowed && preferences?.isEnabled === true,
    isDenied,
    isBusy: save.isPending || system.isRequesting || system.isOpeningSettings,
    hasFailed: Boolean(save.failure ?? system.failure),
    turnOn() {
      if (!preferences?.isEnabled) save.dispatch({ isSoundEnabled: true, ...preferences, isEnabled: true });
      if (isDenied) system.openSettings();
      else system.request();
    },
  };
}
