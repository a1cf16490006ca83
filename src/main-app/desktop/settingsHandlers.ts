import type { HostCore } from '../../main-core/hostCore.ts';
import type { MainEdgeHandlers } from '../hostArea.ts';

/** How the app looks and behaves on this computer. */
export function settingsHandlers(core: HostCore) {
  const { settings, theme, language, gpu, quitCauses, runtime } = core;
  const readAcceleration = async () => ({
    enabled: settings.getHardwareAccelerationEnabled() ?? true,
    enabledAtLaunch: (await gpu.readFacts()).hwAccelEnabledAtLaunch,
  });
  return {
    getThemeState: async () => theme.getState(),
    setThemePreference: async ({ preference }) => theme.setPreference(preference),
    getLanguageState: async () => language.getState(),
    setLanguagePreference: ({ preference }) => language.setPreference(preference),
    getBotColorInChatEnabled: async () => settings.getBotColorInChatEnabled(),
    async setBotColorInChatEnabled({ enabled }) {
      settings.setBotColorInChatEnabled(enabled);
      const isOn = settings.getBotColorInChatEnabled();
      core.emitToPages('bot-color-changed', isOn);
      return isOn;
    },
    getSpellCheckEnabled: async () => settings.getSpellCheckEnabled(),
    async setSpellCheckEnabled({ enabled }) {
      settings.setSpellCheckEnabled(enabled);
      return settings.getSpellCheckEnabled();
    },
    hasSpellingDictionary: async () => runtime.system.hasDictionary(),
    getHardwareAcceleration: readAcceleration,
    setHardwareAccelerationEnabled({ enabled }) {
      settings.setHardwareAccelerationEnabled(enabled);
      return readAcceleration();
    },
    relaunchDesktop: async () => quitCauses.relaunchFor('settings_relaunch'),
  } satisfies Partial<MainEdgeHandlers>;
}
