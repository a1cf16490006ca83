import { isOffered } from '../../catalog/isOffered.ts';
import type { BotPlugin, BotPlugins } from '../../../../contracts/host/botContents.ts';
import type { EffectivePlugin } from '../../../../contracts/host/connectors.ts';
import type { CatalogEntry } from '../../catalog/catalogEntry.ts';
import { searchCatalog } from '../../catalog/searchCatalog.ts';

export type PluginListItem =
  | { kind: 'installed'; plugin: BotPlugin; entry: CatalogEntry | undefined }
  | { kind: 'available'; entry: CatalogEntry };

interface BotPluginState {
  catalog: readonly CatalogEntry[];
  listing: Pick<BotPlugins, 'plugins'>;
}

export interface PluginListOrder {
  query: string;
  locale: string;
  sort?: 'alphabetical' | 'popular';
  /** How many of the team have each plugin. */
  installCounts?: Readonly<Record<string, number>>;
}

/** A plugin that the catalogue lacks, as an entry that can be searched. */
const entryOfPlugin = ({ pluginId, name, displayName, description }: BotPlugin): CatalogEntry => ({
  id: pluginId,
  name,
  displayName: displayName || name,
  description,
  category: '',
  connectors: [],
  skills: [],
});

/** All plugins that a Bot has or could have. */
export function sortPluginList(
  { catalog, listing }: BotPluginState,
  { query, locale, sort = 'alphabetical', installCounts = {} }: PluginListOrder,
): PluginListItem[] {
  const entries = new Map(catalog.map((entry) => [entry.id, entry]));
  const installed = listing.plugins.filter(({ isBotSkills }) => !isBotSkills);
  const installedIds = new Set(installed.map(({ pluginId }) => pluginId));
  const rows = [
    ...installed.map((plugin) => {
      const entry = entries.get(plugin.pluginId);
      const item: PluginListItem = { kind: 'installed', plugin, entry };
      return { item, searched: entry ?? entryOfPlugin(plugin) };
    }),
    ...catalog
      .filter((entry) => !installedIds.has(entry.id) && isOffered(entry))
      .map((entry) => ({ item: { kind: 'available', entry } satisfies PluginListItem, searched: entry })),
  ];
  const scores = new Map(
    query.trim() === ''
      ? rows.map(({ searched }) => [searched, 0])
      : searchCatalog(
          rows.map(({ searched }) => searched),
          query,
          locale,
        ).map(({ entry, score }) => [entry, score]),
  );
  const popularityOf = ({ id }: CatalogEntry) => (sort === 'popular' ? (installCounts[id] ?? 0) : 0);
  const { compare } = new Intl.Collator(locale, { sensitivity: 'base' });
  return rows
    .filter(({ searched }) => scores.has(searched))
    .sort(
      ({ searched: one }, { searched: other }) =>
        scores.get(other)! - scores.get(one)! ||
        popularityOf(other) - popularityOf(one) ||
        compare(one.displayName, other.displayName),
    )
    .map(({ item }) => item);
}

const firstText = (...texts: (string | undefined)[]) => texts.find((one) => one?.trim())?.trim();

/** A plugin of the catalogue, or one that only the user's account still knows, as a Bot would have it. */
export const catalogAgentPluginOf = (
  pluginId: string,
  entry: CatalogEntry | undefined,
  plugin: EffectivePlugin | undefined,
): BotPlugin => ({
  pluginId,
  name: entry?.name ?? plugin?.name ?? pluginId,
  displayName: firstText(entry?.displayName, plugin?.displayName, plugin?.name) ?? entry?.name ?? pluginId,
  description: entry?.description ?? '',
  logoUrl: entry?.iconUrl ?? null,
  ownedByMarketplace: true,
  installMode: plugin?.installMode ?? 'user',
  variableNames: entry?.fields?.map(({ key }) => key) ?? [],
  hasConfiguredVariables: (plugin?.configuredVariableKeys?.length ?? 0) > 0,
  isDeprecated: false,
  skills: [],
  mcpServerNames: [],
  isBotSkills: false,
  connectorType: 'user',
});
