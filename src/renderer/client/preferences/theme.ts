import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import type { ThemePreference, ThemeState } from '../../../contracts/host/desktopSettings.ts';
import type { DesktopClient } from '../transport/desktopClient.ts';

export interface ThemeStore {
  /** What the user chose, and what that comes to at the moment. */
  snapshots: CellView<ThemeState>;
  choose(preference: ThemePreference): Promise<void>;
  dispose(): void;
}

export function createThemeStore(
  desktop: Pick<DesktopClient, 'initialThemeState' | 'subscribe' | 'setThemePreference'>,
): ThemeStore {
  const state = createCell(desktop.initialThemeState, { name: 'theme' });
  const stopListening = desktop.subscribe({ 'theme-changed': (theme) => state.set(theme) });
  return {
    snapshots: state,
    choose: async (preference) => state.set(await desktop.setThemePreference({ preference })),
    dispose: stopListening,
  };
}
