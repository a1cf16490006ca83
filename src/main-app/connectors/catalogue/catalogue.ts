import { Code } from '@connectrpc/connect';
import type { McpCatalog, PluginListing } from '../../../contracts/host/connectors.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { isConnectError } from '../../accounts/backend/connectErrors.ts';
import { type BotClientDeps, botClient } from '../../bot-services/clients/botClient.ts';
import { PluginsService } from '../registry/effectivePlugins.ts';
import { listMarketplaceCatalog } from './marketplaceCatalog.ts';
import { toPluginListing } from './pluginListing.ts';

const FRESH_MS = 10 * 60_000;

/** What the marketplace offers, as the chosen team lets the user see it. */
export interface Catalogue {
  read(): Promise<McpCatalog>;
  refresh(): Promise<McpCatalog>;
  /** Null for one that is gone. */
  readPlugin(pluginId: string): Promise<PluginListing | null>;
}

export function createCatalogue(
  deps: BotClientDeps & { clock: Clock; includesBlocked(): boolean },
): Catalogue {
  const { access, clock } = deps;
  const { service, callOptions } = botClient(PluginsService, deps);
  let kept: { teamId: number | undefined; atMs: number; catalog: Promise<McpCatalog> } | null = null;

  const refresh = async () => {
    const teamId = await access.getTeamId();
    const catalog = listMarketplaceCatalog(deps, { includeTeamAdminBlocked: deps.includesBlocked() });
    const mine = { teamId, atMs: clock.now(), catalog };
    kept = mine;
    catalog.catch(() => {
      if (kept === mine) kept = null;
    });
    return catalog;
  };
  return {
    refresh,
    async read() {
      const teamId = await access.getTeamId();
      const isFresh = kept && kept.teamId === teamId && clock.now() - kept.atMs < FRESH_MS;
      return isFresh && kept ? kept.catalog : refresh();
    },
    async readPlugin(pluginId) {
      try {
        const { plugin } = await service().getPlugin({ pluginId: BigInt(pluginId) }, callOptions);
        return plugin ? toPluginListing(plugin) : null;
      } catch (error) {
        if (isConnectError(error, Code.NotFound)) return null;
        throw error;
      }
    },
  };
}
