import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import { invariant } from '../../foundation/errors/invariant.ts';
import {
  type LocalToolPermission,
  resolveTambLocalToolPermission,
  TAMB_DEFAULT_LOCAL_TOOL_PERMISSION,
} from '../../foundation/model/settings/localToolPermission.ts';
import type { AccountScope } from '../../foundation/model/accounts/accountScope.ts';
import { createStaleGuard, type IsStale } from '../../foundation/tasks/staleGuard.ts';
import { createKeyedTaskQueue } from '../../foundation/tasks/taskQueue.ts';
import type { TrackedDesktopSettingsStore } from '../../main-core/settings/trackedSettingsStore.ts';
import { skipRefusedSettingsWrite } from '../../main-core/settings/unreadableSettings.ts';
import { type FencedAccount, fenceAccount } from '../accounts/accountFence.ts';
import type { AccountMachines } from '../accounts/accountMachines.ts';
import {
  currentMachineKey,
  type PermissionPushDeps,
  pushLocalToolPermission,
} from '../bot-services/synced-settings/pushLocalToolPermission.ts';
import type { HostSettingsPushScheduler } from '../bot-services/synced-settings/pushScheduler.ts';
import type { MainEdgeHandlers } from '../hostArea.ts';

/**
 * What holds on this computer once the account's list of computers is read. The list decides, since the user may have
 * changed it on another computer. What was chosen here and hasn't reached it yet is newer, though; and when both have
 * changed, the stricter holds.
 */
export function settledPermission({
  chosen,
  listed,
  lastListed,
}: Record<'chosen' | 'lastListed', LocalToolPermission | undefined> & { listed: LocalToolPermission }) {
  if (chosen === undefined || chosen === lastListed) return listed;
  return listed === lastListed ? chosen : resolveTambLocalToolPermission(chosen, listed);
}

export interface CommandPermissionDeps extends PermissionPushDeps {
  settings: TrackedDesktopSettingsStore;
  machines: Pick<AccountMachines, 'getMachines' | 'updateMachineLocalToolPermission'>;
  boxAccountScope(): AccountScope | undefined;
  scheduler: Pick<HostSettingsPushScheduler, 'push' | 'retire'>;
}

/** Whether Bots may run commands and use files on a computer: when asked, always, or never. */
export function commandPermissionHandlers(deps: CommandPermissionDeps) {
  const { settings, machines } = deps;
  // A slow "always" must overtake a later "never" neither here nor in the list.
  const ownChoices = createStaleGuard();
  const listedSaves = createKeyedTaskQueue();

  async function setListedPermission(
    { scope, hasLeft }: FencedAccount,
    machineId: string,
    permission: LocalToolPermission,
    isSuperseded?: IsStale,
  ) {
    invariant(scope !== undefined, 'Machine permission update requires sign-in.');
    const { localToolPermission: inForce = TAMB_DEFAULT_LOCAL_TOOL_PERMISSION } = await listedSaves.run(
      machineId,
      () =>
        machines.updateMachineLocalToolPermission({
          machineId,
          localToolPermission: permission,
          expectedAccountScope: scope,
        }),
    );
    invariant(!hasLeft(), 'The active account changed before the permission update completed.');
    // This lets a later start tell a choice that the list hasn't got yet from one made on another computer.
    skipRefusedSettingsWrite(
      () => settings.setLocalToolPermissionForMachine(machineId, inForce),
      'listed-local-tool-permission',
    );
    if (!isSuperseded?.()) await pushLocalToolPermission(deps, { scope, machineId, permission: inForce });
    return inForce;
  }

  /**
   * The list may have taken a choice although the user hears that it couldn't be saved. A later read must not take it
   * for one made on another computer: what holds here stays.
   */
  function disownFailed(account: FencedAccount, machineId: string, failed: LocalToolPermission) {
    const choice = settings.getLocalToolPermissionChoice();
    if (account.hasLeft() || choice === failed) return;
    skipRefusedSettingsWrite(() => {
      settings.setLocalToolPermission(choice);
      settings.setLocalToolPermissionForMachine(machineId, failed);
    }, 'listed-local-tool-permission');
  }

  const pushOwnPermission = ({ scope }: FencedAccount, permission: LocalToolPermission) =>
    pushLocalToolPermission(deps, { scope: deps.boxAccountScope() ?? scope, permission });

  /**
   * Every resync adopts what the account's list says of this computer, so a choice counts as saved only once it stands
   * there too. A stricter one holds at once. If the list can't be reached, a later read puts it there.
   */
  async function setOwnPermission(account: FencedAccount, permission: LocalToolPermission) {
    account.requireHere();
    const isSuperseded = ownChoices.supersede();
    const holdsAtOnce =
      resolveTambLocalToolPermission(permission, settings.getLocalToolPermissionChoice()) === permission;
    if (holdsAtOnce) {
      // An earlier choice that the box has yet to hear of would hold here again once it is reached.
      deps.scheduler.retire(account.scope, currentMachineKey);
      settings.setLocalToolPermission(permission);
    }
    try {
      await saveOwnPermission(account, permission, isSuperseded);
    } catch (error) {
      if (account.hasLeft()) throw error;
      // What holds here may be a stricter choice that this one overtook. Nobody waits for this: the box may be out of
      // reach too.
      if (!isSuperseded()) void pushOwnPermission(account, settings.getLocalToolPermissionChoice());
      if (!holdsAtOnce) throw error;
      reportDesktopEdgeFailure('host-settings', 'local-tool-list', error);
    }
    return settings.getLocalToolPermission();
  }

  async function saveOwnPermission(
    account: FencedAccount,
    permission: LocalToolPermission,
    isSuperseded: IsStale,
  ) {
    const roster = account.scope === undefined ? null : await machines.getMachines();
    invariant(!account.hasLeft(), 'The active account changed before the permission update completed.');
    if (isSuperseded()) return;
    const listed = roster?.machines.find(({ isCurrent }) => isCurrent);
    if (listed)
      await setListedPermission(account, listed.machineId, permission, isSuperseded).catch(
        (error: unknown) => {
          disownFailed(account, listed.machineId, permission);
          throw error;
        },
      );
    else {
      settings.setLocalToolPermission(permission);
      await pushOwnPermission(account, permission);
    }
  }

  return {
    getLocalToolPermission: async () => settings.getLocalToolPermission(),
    async setLocalToolPermission({ permission, machineId }) {
      const account = fenceAccount(settings);
      const isOwn = machineId === undefined || machineId === (await deps.getMachineId());
      return isOwn
        ? setOwnPermission(account, permission)
        : setListedPermission(account, machineId, permission);
    },
  } satisfies Partial<MainEdgeHandlers>;
}
