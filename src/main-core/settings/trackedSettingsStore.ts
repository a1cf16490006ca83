import { isDeepStrictEqual } from 'node:util';
import { reportDesktopDurableFileLine } from '../../foundation/durable/fileWarnings.ts';
import { createTambDurableFileOwner } from '../../foundation/durable/fileOwner.ts';
import {
  reportDesktopEdgeFailure,
  reportDesktopEdgeFailureClass,
} from '../../foundation/errors/edgeFailures.ts';
import type { AccountScope } from '../../foundation/model/accounts/accountScope.ts';
import type { LocalToolPermission } from '../../foundation/model/settings/localToolPermission.ts';
import type { PermissionSource } from './deviceAccess.ts';
import { openSettingsFile, type SettingsFileOptions } from './settingsFile.ts';
import { createDesktopSettingsStore, type DesktopSettingsStore } from './settingsStore.ts';

/** What has to follow when the user takes a freedom away. Nobody waits for it. */
export interface SettingsReactions {
  onLocalToolPermissionNever?: () => Promise<void>;
  onMessagesEnabledChanged?: (isEnabled: boolean) => Promise<void>;
  onMessagesSendTurnedOff?: () => Promise<void>;
}

export interface TrackedDesktopSettingsStore extends DesktopSettingsStore {
  /** Rises with every write, also with one that changed nothing. */
  getWriteGeneration(): number;
  /** An answer that took time may only be written if this hasn't changed meanwhile: the user's own choice is newer. */
  getLocalToolPermissionGeneration(): number;
  /** Rises whenever the active account changes. */
  getAccountGeneration(): number;
}

export interface TrackedSettingsOptions extends Pick<SettingsFileOptions, 'clock' | 'log'> {
  /** Asked at each change, since what reacts starts later than the settings do. */
  reactions?: () => SettingsReactions;
}

export function createTrackedDesktopSettingsStore(
  path: string,
  { reactions = () => ({}), clock, log = reportDesktopDurableFileLine }: TrackedSettingsOptions = {},
): TrackedDesktopSettingsStore {
  let writeGeneration = 0;
  let localToolPermissionGeneration = 0;
  let accountGeneration = 0;

  const owner = createTambDurableFileOwner({
    log,
    report: (event, causeTag) => reportDesktopEdgeFailureClass('settings', event, causeTag),
  });
  const file = openSettingsFile(path, {
    owner,
    log,
    clock,
    onUpdated(before, after) {
      writeGeneration += 1;
      const isSameAccount = before.activeAccountScope === after.activeAccountScope;
      if (!isSameAccount) accountGeneration += 1;
      // Otherwise an answer from before this change of the account's list would pass for a newer choice.
      const isListedAnew = !isDeepStrictEqual(
        before.localToolPermissionByMachineId,
        after.localToolPermissionByMachineId,
      );
      if (!isSameAccount || isListedAnew || before.localToolPermission !== after.localToolPermission)
        localToolPermissionGeneration += 1;
      const { onMessagesEnabledChanged, onMessagesSendTurnedOff } = reactions();
      if (before.messagesEnabled !== after.messagesEnabled)
        start('local-tool-standing-grants', () => onMessagesEnabledChanged?.(after.messagesEnabled));
      if (before.messagesSendEnabled && !after.messagesSendEnabled)
        start('local-tool-standing-grants', () => onMessagesSendTurnedOff?.());
    },
  });
  const settings = createDesktopSettingsStore(file);

  /** Also for a change that is refused: while the file can't be read, some hold in memory all the same. */
  const reactToPermission = (change: () => void) => {
    try {
      change();
    } finally {
      const { onLocalToolPermissionNever } = reactions();
      if (onLocalToolPermissionNever && settings.getLocalToolPermission() === 'never')
        start('local-tool-approvals', onLocalToolPermissionNever);
    }
  };

  return {
    ...settings,
    getWriteGeneration: () => writeGeneration,
    getLocalToolPermissionGeneration: () => localToolPermissionGeneration,
    getAccountGeneration: () => accountGeneration,
    scopeToAccount: (scope: AccountScope) => reactToPermission(() => settings.scopeToAccount(scope)),
    setLocalToolPermission: (permission: LocalToolPermission, source?: PermissionSource) =>
      reactToPermission(() => {
        const isRepeated = file.read().localToolPermission === permission;
        settings.setLocalToolPermission(permission, source);
        // Choosing the same again is a choice too, and newer than any answer on its way.
        if (isRepeated) localToolPermissionGeneration += 1;
      }),
    setLocalToolPermissionCeiling: (ceiling?: LocalToolPermission) =>
      reactToPermission(() => settings.setLocalToolPermissionCeiling(ceiling)),
  };
}

function start(area: string, react: () => Promise<void> | undefined): void {
  const reacting = async () => react();
  reacting().catch((failure: unknown) => reportDesktopEdgeFailure(area, 'clear', failure));
}
