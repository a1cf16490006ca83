import { localeDirectionOf } from '../../../foundation/model/settings/locales.ts';
import type { BotPlugin, BotPluginListing } from '../../../contracts/host/botContents.ts';
import type { CatalogEntry } from '../../connectors/catalog/catalogEntry.ts';

/** A plugin of the Bot whose account the team can settle for everybody. */
export interface AccountTile {
  plugin: BotPlugin;
  /** Absent for a server of the team's own. */
  entry?: CatalogEntry;
}

/** Those with a service account of their own come first, then those that work with somebody's account. */
export function serviceAccountTilesOf(
  {
    plugins,
    offeredServiceAccountPluginIds: offered,
  }: Pick<BotPluginListing, 'plugins' | 'offeredServiceAccountPluginIds'>,
  catalog: readonly CatalogEntry[],
): AccountTile[] {
  const served = offered.flatMap((id) => plugins.find(({ pluginId }) => pluginId === id) ?? []);
  const lent = plugins.filter((plugin) => plugin.credential?.source === 'delegated');
  return [...new Set([...served, ...lent])].map((plugin) => {
    const entry = catalog.find(({ id }) => id === plugin.pluginId);
    return { plugin, ...(entry && { entry }) };
  });
}

/** What the row that leads here says. Empty where everybody uses their own accounts. */
export function serviceAccountNamesOf(tiles: readonly AccountTile[], locale: string): string {
  const names = tiles
    .filter(({ plugin }) => worksForAll(plugin))
    .map(({ plugin }) => plugin.displayName.trim() || plugin.name);
  const list = new Intl.ListFormat(locale, { type: 'unit', style: 'short' }).format(names);
  // A line takes its direction from its first letter, and these names are mostly Latin.
  return list && localeDirectionOf(locale) === 'rtl' ? `\u200f${list}` : list;
}

export const worksForAll = ({ credential }: BotPlugin): boolean =>
  credential !== undefined && credential.source !== 'per_user';
