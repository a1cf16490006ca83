import type { Theme } from '../../desktop-runtime/contract/system.ts';
import type { Clock } from '../../foundation/clock.ts';
import { createDebouncePolicy } from '../../foundation/timing/debounce.ts';
import type { ThemePreference, ThemeState } from '../../contracts/host/desktopSettings.ts';
import { skipRefusedSettingsWrite } from '../settings/unreadableSettings.ts';
import type { DesktopSettingsStore } from '../settings/settingsStore.ts';
import { resolveThemeColor, windowThemes } from './themeColors.ts';

export interface ThemeController {
  getState(): ThemeState;
  /** Throws the refusal when the settings can't be written. */
  setPreference(preference: ThemePreference): ThemeState;
  getWindowBackgroundColor(): string;
}

export interface ThemeControllerOptions {
  settings: Pick<DesktopSettingsStore, 'getThemePreference' | 'setThemePreference'>;
  theme: Theme;
  broadcast: (state: ThemeState) => void;
  clock?: Clock;
}

export function createThemeController(options: ThemeControllerOptions): ThemeController {
  const { settings, theme, broadcast, clock } = options;
  theme.source = settings.getThemePreference();

  const getState = (): ThemeState => {
    const preference = settings.getThemePreference();
    const systemTheme = theme.isDark() ? 'dark' : 'light';
    return { preference, resolved: preference === 'system' ? systemTheme : preference };
  };

  /** Pages read the first state themselves as they start. */
  let known = getState();
  const tell = (state: ThemeState) => {
    if (state.preference === known.preference && state.resolved === known.resolved) return;
    known = state;
    broadcast(state);
  };
  theme.onChanged(() => tell(getState()));

  // Each change of the source makes the system redraw everything, which would hold up a user who tries out themes.
  const followExplicitTheme = createDebouncePolicy({
    name: 'tamb-explicit-theme-source',
    delayMs: 500,
    clock,
  }).wrap(() => {
    const preference = settings.getThemePreference();
    if (preference !== 'system') theme.source = preference;
  });

  return {
    getState,
    setPreference(preference) {
      const refusal = skipRefusedSettingsWrite(
        () => settings.setThemePreference(preference),
        'theme-preference',
      );
      if (refusal) throw refusal;
      if (preference === 'system') theme.source = 'system';
      else followExplicitTheme();
      const state = getState();
      tell(state);
      return state;
    },
    getWindowBackgroundColor: () =>
      resolveThemeColor({ value: 'chrome', theme: windowThemes[getState().resolved] }),
  };
}
