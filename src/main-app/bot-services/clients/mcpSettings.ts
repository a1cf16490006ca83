import { type BotClientDeps, botClient } from './botClient.ts';
import { UserSettingsService } from './runtimeSettings.ts';

/** How the user has set up their servers, and what these may know of the user. */
export interface McpSettingsClient {
  /** An empty time zone means that the user went back to the detected one; null, that they have never chosen. */
  read(): Promise<{ userTimeZoneOverride: string | null }>;
}

export function createMcpSettingsClient(deps: BotClientDeps): McpSettingsClient {
  const { service, callOptions } = botClient(UserSettingsService, deps);
  return {
    async read() {
      const { settings } = await service().getOrvoBotUserMcpSettings({}, callOptions);
      return { userTimeZoneOverride: settings?.userTimeZoneOverride ?? null };
    },
  };
}
