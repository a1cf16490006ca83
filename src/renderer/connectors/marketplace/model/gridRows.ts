import type { EffectivePlugin, McpServerSummary } from '../../../../contracts/host/connectors.ts';
import type { NativePluginId } from '../../../../foundation/model/connectors/nativePlugins.ts';
import { foldText } from '../../../../foundation/searchWords.ts';
import type { CatalogEntry } from '../../catalog/catalogEntry.ts';
import {
  catalogRowInstallState,
  isBuiltinServerInstalled,
  serversByName,
} from '../../catalog/installState.ts';

type Row = McpServerSummary;

/** What the user has: a server that stands for itself, or a plugin with the servers that it brought. */
export type GridRow =
  | { kind: 'connector'; server: Row; installMode: string }
  | {
      kind: 'plugin';
      entry: CatalogEntry;
      installMode: string;
      pluginId: string;
      connectors: readonly Row[];
      configuredVariableKeys: readonly string[];
    };

const modeOfServer = ({ isRequired, isTeamServer, managedByTeamPluginPolicy }: Row): string =>
  isRequired ? 'team-required' : isTeamServer || managedByTeamPluginPolicy ? 'team' : 'user';

const identifierOf = (row: Row) => row.rowServerIdentifier ?? row.serverIdentifier;

/** The entry of the catalogue that a server stands for. */
export function pluginEntryOfServer(server: Row, catalog: readonly CatalogEntry[]): CatalogEntry | undefined {
  if (server.mivrenScmProvider)
    return catalog.find(({ builtinServerIdentifier }) => builtinServerIdentifier === identifierOf(server));
  const plugins = catalog.filter(({ builtinServerIdentifier }) => builtinServerIdentifier === undefined);
  const name = server.name.toLowerCase();
  return (
    plugins.find(({ id }) => id === server.pluginId) ??
    plugins.find((entry) => [entry.name, entry.displayName].some((one) => one.toLowerCase() === name))
  );
}

/** Source control is always listed, and what the product serves may be turned off. */
const isUnused = (row: Row): boolean =>
  row.mivrenScmProvider !== undefined
    ? !isBuiltinServerInstalled(row)
    : row.servedBy === 'orvo' && row.disabledByUser === true;

const NO_PLUGINS: ReadonlyMap<string, EffectivePlugin> = new Map();
const NO_NATIVES: ReadonlySet<NativePluginId> = new Set();

export function pluginGridRows(
  servers: readonly Row[],
  catalog: readonly CatalogEntry[],
  effectivePlugins = NO_PLUGINS,
  shownNatives = NO_NATIVES,
): GridRow[] {
  const byName = serversByName(servers);
  // Keyed, so that a later server of a plugin changes its row and leaves it in its place.
  const rows = new Map<string, GridRow>();
  const addPlugin = (
    entry: CatalogEntry,
    plugin: EffectivePlugin | undefined,
    installMode: string,
    connectors: readonly Row[] = [],
  ) =>
    rows.set(`plugin:${entry.id}`, {
      kind: 'plugin',
      entry,
      installMode,
      pluginId: entry.id,
      connectors,
      configuredVariableKeys: plugin?.configuredVariableKeys ?? [],
    });

  for (const server of servers) {
    if (isUnused(server)) continue;
    const entry = pluginEntryOfServer(server, catalog);
    const plugin = entry && effectivePlugins.get(entry.id);
    const isOrvo = server.servedBy === 'orvo';
    if (
      entry &&
      isOrvo &&
      catalogRowInstallState(entry, servers, byName, effectivePlugins).orvoTwin === server
    )
      continue;
    const isOfEntry = server.pluginId === entry?.id || server.isTeamServer || server.mivrenScmProvider;
    if (!entry || isOrvo || !isOfEntry || plugin?.isEnabled === false) {
      const key = `server:${server.id}`;
      // Several accounts of one server are one row.
      if (!rows.has(key)) rows.set(key, { kind: 'connector', server, installMode: modeOfServer(server) });
      continue;
    }
    const key = `plugin:${entry.id}`;
    const known = rows.get(key);
    if (known?.kind !== 'plugin') {
      addPlugin(entry, plugin, plugin?.installMode ?? modeOfServer(server), [server]);
      continue;
    }
    const { connectors } = known;
    rows.set(key, {
      ...known,
      connectors: server.isTeamServer ? [...connectors, server] : [server, ...connectors],
      installMode: plugin || server.isTeamServer ? known.installMode : 'user',
    });
  }
  const entriesById = new Map(catalog.map((entry) => [entry.id, entry]));
  for (const plugin of effectivePlugins.values()) {
    const entry = entriesById.get(plugin.pluginId);
    if (entry && plugin.isEnabled && !rows.has(`plugin:${entry.id}`))
      addPlugin(entry, plugin, plugin.installMode);
  }
  for (const entry of catalog)
    if (entry.native && shownNatives.has(entry.native)) addPlugin(entry, undefined, 'user');
  return [...rows.values()];
}

const serversOfRow = (row: GridRow): readonly Row[] =>
  row.kind === 'plugin' ? row.connectors : [row.server];

export const nameOfGridRow = (row: GridRow): string =>
  row.kind === 'plugin' ? row.entry.displayName : row.server.name;

interface RowSearch {
  /** The best match first. */
  matchedServers: readonly Pick<Row, 'id'>[];
  trimmedQuery: string;
  locale: string;
}

/** Rows with a matched server come first, then those whose own name fits. */
export function rankRowsByMatchedServers(
  rows: readonly GridRow[],
  { matchedServers, trimmedQuery, locale }: RowSearch,
): GridRow[] {
  const places = new Map(matchedServers.map(({ id }, place) => [id, place] as const).toReversed());
  const placeOf = (row: GridRow) =>
    Math.min(...serversOfRow(row).map(({ id }) => places.get(id) ?? Infinity));
  const wanted = foldText(trimmedQuery, locale);
  const ranked = rows.map((row) => ({ row, place: placeOf(row) }));
  return [
    ...ranked.filter(({ place }) => place < Infinity).sort((one, other) => one.place - other.place),
    ...ranked.filter(
      ({ row, place }) => place === Infinity && foldText(nameOfGridRow(row), locale).includes(wanted),
    ),
  ].map(({ row }) => row);
}
