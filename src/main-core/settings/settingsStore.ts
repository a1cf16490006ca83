import { accountScopes } from './accountScopes.ts';
import { appSettings } from './appSettings.ts';
import { botSettings } from './botSettings.ts';
import { deviceAccess } from './deviceAccess.ts';
import { mcpSettings } from './mcpSettings.ts';
import type { SettingsFile } from './settingsFile.ts';

/**
 * The host's one file of local preferences. Every getter reads it anew, so read values before a loop, not inside it.
 * Setters throw `TambSettingsUnreadableError` when a write would lose what is there.
 */
export type DesktopSettingsStore = ReturnType<typeof createDesktopSettingsStore>;

export const createDesktopSettingsStore = (file: SettingsFile) => ({
  ...appSettings(file),
  ...deviceAccess(file),
  ...botSettings(file),
  ...mcpSettings(file),
  ...accountScopes(file),
  /** Throws the refusal that a write would meet now. */
  assertWritable: () => file.update(() => null),
});
