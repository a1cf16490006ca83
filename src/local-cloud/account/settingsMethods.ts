import type { HandlerContext } from '@connectrpc/connect';
import { UserSettingsMethods } from '../../proto/duzaziru/v1/user_settings_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';

interface Settings {
  hasSeenOnboarding: boolean;
  pinnedAgents?: { agentIds: string[] };
  sidebarSections?: { sections: { id: string; name: string; agentIds: string[] }[] };
}

const settingsOf = (context: HandlerContext) =>
  callerOf(context).keep<Settings>('settings', () => ({ hasSeenOnboarding: true }));

export const settingsMethods = backendMethods('OrvoBotService', UserSettingsMethods, {
  getOrvoBotUserRuntimeSettings: (_, context) => ({ settings: settingsOf(context) }),
  updateOrvoBotUserRuntimeSettings({ pinnedAgents, sidebarSections, hasSeenOnboarding }, context) {
    const settings = settingsOf(context);
    if (hasSeenOnboarding !== undefined) settings.hasSeenOnboarding = hasSeenOnboarding;
    if (pinnedAgents) settings.pinnedAgents = { agentIds: pinnedAgents.agentIds };
    if (sidebarSections)
      settings.sidebarSections = {
        sections: sidebarSections.sections.map(({ id, name, agentIds }) => ({ id, name, agentIds })),
      };
    return { settings };
  },
  getOrvoBotUserMcpSettings: () => ({ settings: {} }),
});
