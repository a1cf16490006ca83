import type { HostSettingsPatch } from '../../contracts/coordinator/hostSettings.ts';
import type { LocalToolPermission } from '../../foundation/model/settings/localToolPermission.ts';
import { SidebarSectionsModel } from '../../foundation/model/bots/sidebarSections.ts';
import { checkedCommands, type GatewayCommands } from '../gateway/command.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { changeSettings, plainSections, settingsOf } from '../world/settings.ts';

const firstSettings = () => ({
  mcpCustomInstructionsAccountScope: null,
  mcpCustomInstructions: {},
  mcpCustomInstructionsByServerId: {},
  mcpDisabledToolsByServerId: {},
  toolPermissions: { scopes: {} },
  localToolPermissionByMachineId: {} as Record<string, LocalToolPermission>,
});

/** The settings that the app has pushed. All code that acts for a Bot heeds them. */
export const pushedSettingsOf = (
  account: CloudAccount,
): ReturnType<typeof firstSettings> & Pick<HostSettingsPatch, 'userTimeZoneOverride'> =>
  account.keep('host-settings', firstSettings);

/** Pins and sections are the backend's; the box passes them on in both directions. */
function hostSettingsOf(account: CloudAccount) {
  const { pinnedAgents, sidebarSections } = settingsOf(account);
  return {
    ...pushedSettingsOf(account),
    ...(pinnedAgents && { pinnedAgentIds: pinnedAgents.agentIds }),
    ...(sidebarSections && { sidebarSections: sidebarSections.sections }),
  };
}

/** What a box answers about itself. */
export const hostCommands: GatewayCommands = {
  setWindowFocused: () => null,

  getHostStatus: () => ({ capabilities: [] }),
  getHostSettings: ({ account }) => hostSettingsOf(account),
  ...checkedCommands({
    setHostSettings({ pinnedAgentIds, sidebarSections, ...own }, { account }) {
      const { localToolPermissionMachineId: machineId, localToolPermission: permission } = own;
      const pushed = pushedSettingsOf(account);
      // An app names only those computers of which there is news.
      const localToolPermissionByMachineId = {
        ...pushed.localToolPermissionByMachineId,
        ...own.localToolPermissionByMachineId,
        ...(machineId && permission && { [machineId]: permission }),
      };
      Object.assign(pushed, own, { localToolPermissionByMachineId });
      changeSettings(account, {
        ...(pinnedAgentIds && { pinnedAgents: { agentIds: [...new Set(pinnedAgentIds)] } }),
        ...(sidebarSections && {
          sidebarSections: plainSections(SidebarSectionsModel.normalize(sidebarSections)),
        }),
      });
      return hostSettingsOf(account);
    },
  }),
};
