import type { BotPlugin } from '../../../contracts/host/botContents.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import type { TeamBotPluginsAccess } from '../../client/sharing/useTeamBotAccess.ts';
import type { CatalogEntry } from '../../connectors/catalog/catalogEntry.ts';
import type { BotPluginsPane } from '../../connectors/marketplace/model/botPluginsPane.ts';
import { useServerSecrets } from './useServerSecrets.ts';
import { captureError } from '../../platform/errorReports.ts';
import { text } from './messages.ts';
import { useAskToRemove } from '../setup/useAskToRemove.ts';

export interface PaneProps {
  agent: AgentRow;
  access: TeamBotPluginsAccess;
  catalog: readonly CatalogEntry[] | undefined;
  /** Whether a plugin wants to know something before it is added. */
  needsSetup(entry: CatalogEntry): boolean;
  secrets: ReturnType<typeof useServerSecrets>;
  pane: BotPluginsPane;
  go(pane: BotPluginsPane): void;
  onClose(): void;
}

export const titleOf = ({ displayName, name }: BotPlugin, entry?: CatalogEntry) =>
  displayName.trim() || entry?.displayName || name;

export const report = (write: Promise<unknown>) =>
  void write.catch((error: unknown) => captureError(error, { area: 'bot-plugins', level: 'warning' }));

/** A server that the team has described itself. Removing the plugin loses that description. */
export const isOwnServer = ({ ownedByMarketplace, mcpConfigJson }: BotPlugin) =>
  !ownedByMarketplace && mcpConfigJson !== undefined;

/** An account that works for all who use the Bot. Only its owner could lend it once more. */
const hasSharedAccount = ({ credential }: BotPlugin) =>
  credential !== undefined && credential.source !== 'per_user';

/** Asks, unless the plugin can be added again at a press: what it was set up with is gone for good. */
export function useRemovePlugin({ agent, access }: PaneProps) {
  const askToRemove = useAskToRemove(agent, text);
  return async (plugin: BotPlugin, title: string) => {
    const isEasilyRestored =
      !isOwnServer(plugin) && !plugin.hasConfiguredVariables && !hasSharedAccount(plugin);
    if (isEasilyRestored || (await askToRemove(title))) await access.remove(plugin.pluginId);
  };
}

export const namesOf = ({ known }: TeamBotPluginsAccess) => known?.plugins.map(({ name }) => name) ?? [];
