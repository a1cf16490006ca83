import type { System } from '../../desktop-runtime/contract/system.ts';
import type { AccountTracker } from '../accounts/accountTracker.ts';
import { backendAccessForScope } from '../accounts/backend/accountClients.ts';
import type { BoxArea } from '../box/area.ts';
import type { HostArea } from '../hostArea.ts';
import {
  type AccountNotifications,
  type AccountNotificationsDeps,
  startAccountNotifications,
} from './accountNotifications.ts';
import { messages } from './messages.ts';
import { notificationHandlers } from './notificationHandlers.ts';
import { createPermissionReader } from './permissionReading.ts';

export interface NotificationsAreaDeps
  extends Omit<AccountNotificationsDeps, 'core' | 'notices' | 'coordinator' | 'readPermission'> {
  core: AccountNotificationsDeps['core'];
  tracker: AccountTracker;
  box: Pick<BoxArea, 'onCoordinatorReport' | 'legs'>;
}

/** Tells the user of their Bots while they look elsewhere. */
export function createNotificationsArea(deps: NotificationsAreaDeps): HostArea {
  const { core, tracker, box } = deps;
  const { facts, system } = core.runtime;
  const notices: System['notice'] = {
    isSupported: system.notice.isSupported,
    make: (options) => system.notice.make({ ...options, clickLabel: core.texts.say(messages.open) }),
  };
  const readPermission = createPermissionReader(facts);

  let current: AccountNotifications | null = null;
  const end = () => {
    current?.dispose();
    current = null;
  };
  const stops = [
    tracker.follow((account) => {
      current =
        account &&
        startAccountNotifications({
          ...deps,
          access: backendAccessForScope(deps.access, account.scope),
          notices,
          coordinator: box.legs.backgroundLegs,
          readPermission,
        });
    }),
    box.onCoordinatorReport((report, { slot }) => {
      // The coordinator of an account that has left still speaks while it ends.
      if (slot === tracker.current()?.slot) current?.takeReport(report);
    }),
  ];

  return {
    name: 'notifications',
    handlers: [
      notificationHandlers({
        core,
        notices,
        readPermission,
        onChanged: () => current?.noteSettingsChanged(),
      }),
    ],
    noteAccountDeparted: end,
    noteTeamChanged: null,
    finishBeforeQuit: async () => current?.release(),
    dispose() {
      for (const stop of stops) stop();
      end();
    },
  };
}
