import { UserSettingsMethods } from '../../proto/duzaziru/v1/user_settings_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { pushedSettingsOf } from '../box/hostCommands.ts';
import { changeSettings, formerMainBotOf, plainSections, settingsOf } from '../world/settings.ts';

export const settingsMethods = backendMethods('OrvoBotService', UserSettingsMethods, {
  getOrvoBotUserRuntimeSettings({ afterMainAgentChange }, context) {
    const settings = settingsOf(callerOf(context));
    const former = formerMainBotOf(callerOf(context));
    if (afterMainAgentChange) delete former.id;
    return { settings: { ...settings, mainAgentId: (former.id ?? settings.mainAgentId) || undefined } };
  },
  updateOrvoBotUserRuntimeSettings: (
    { pinnedAgents, sidebarSections, hasSeenOnboarding, autoReviewInstructions: rules, zellToolAccess },
    context,
  ) => ({
    settings: changeSettings(callerOf(context), {
      ...(hasSeenOnboarding !== undefined && { hasSeenOnboarding }),
      ...(zellToolAccess !== undefined && { zellToolAccess }),
      ...(rules && {
        autoReviewInstructions: {
          isEnabled: rules.isEnabled,
          allowInstructions: rules.allowInstructions,
          blockInstructions: rules.blockInstructions,
          approvalMode: rules.approvalMode,
        },
      }),
      ...(pinnedAgents && { pinnedAgents: { agentIds: pinnedAgents.agentIds } }),
      ...(sidebarSections && { sidebarSections: plainSections(sidebarSections.sections) }),
    }),
  }),
  // The box passes on what the app has chosen.
  getOrvoBotUserMcpSettings: (_, context) => {
    const { userTimeZoneOverride } = pushedSettingsOf(callerOf(context));
    return { settings: { userTimeZoneOverride } };
  },
});
