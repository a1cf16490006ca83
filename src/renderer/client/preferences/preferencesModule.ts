import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import { createDismissedAgentsStore, type DismissedAgentsStore } from '../persistence/dismissedAgents.ts';
import { createDesktopWindowStore, type DesktopWindowStore } from './desktopWindow.ts';
import { createThemeStore, type ThemeStore } from './theme.ts';

export interface PreferencesMembers {
  theme: ThemeStore;
  desktopWindow: DesktopWindowStore;
  dismissedAgents: DismissedAgentsStore;
}

export function createPreferencesModule({
  desktop,
  registry,
}: Pick<ModuleDeps, 'desktop' | 'registry'>): ClientModule<PreferencesMembers> {
  const theme = createThemeStore(desktop);
  const desktopWindow = createDesktopWindowStore(desktop);
  const dismissedAgents = createDismissedAgentsStore(registry);
  return {
    members: { theme, desktopWindow, dismissedAgents },
    ports: {},
    lifecycle: combineLifecycles(theme, desktopWindow, dismissedAgents),
  };
}
