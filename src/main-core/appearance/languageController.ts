import type { System } from '../../desktop-runtime/contract/system.ts';
import type { LocalePreference, LocaleState } from '../../foundation/model/settings/locales.ts';
import { createListeners, type Stop } from '../../foundation/ports/listeners.ts';
import { skipRefusedSettingsWrite } from '../settings/unreadableSettings.ts';
import type { DesktopSettingsStore } from '../settings/settingsStore.ts';
import type { HostTexts } from '../texts/hostTexts.ts';
import { supportedLocaleOf } from './systemLocale.ts';

export interface LanguageController {
  getState(): LocaleState;
  /** Rejects with the refusal when the settings can't be written. */
  setPreference(preference: LocalePreference): Promise<LocaleState>;
  /** Called when the host's texts are in the new language. */
  onChanged(listener: (state: LocaleState) => void): Stop;
}

export interface LanguageControllerOptions {
  settings: Pick<DesktopSettingsStore, 'getLanguagePreference' | 'setLanguagePreference'>;
  system: Pick<System, 'languages' | 'region'>;
  texts: Pick<HostTexts, 'showLanguage'>;
}

export function createLanguageController(options: LanguageControllerOptions): LanguageController {
  const { settings, system, texts } = options;
  const changed = createListeners<[LocaleState]>();
  const getState = (): LocaleState => {
    const preference = settings.getLanguagePreference();
    const languages = system.languages();
    const region = system.region();
    return {
      preference,
      ...(languages[0] && { systemLanguage: languages[0] }),
      ...(region && { systemRegion: region }),
      resolved: preference === 'system' ? supportedLocaleOf(languages, region) : preference,
    };
  };
  void texts.showLanguage(getState().resolved);

  return {
    getState,
    async setPreference(preference) {
      const refusal = skipRefusedSettingsWrite(
        () => settings.setLanguagePreference(preference),
        'language-preference',
      );
      if (refusal) throw refusal;
      await texts.showLanguage(getState().resolved);
      const state = getState();
      changed.tell(state);
      return state;
    },
    onChanged: changed.add,
  };
}
