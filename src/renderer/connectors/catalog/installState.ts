import type {
  EffectivePlugin,
  McpListingState,
  McpServerSummary,
} from '../../../contracts/host/connectors.ts';
import type { CellView } from '../../../foundation/resources/cell.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import type { CatalogEntry } from './catalogEntry.ts';

type Row = McpServerSummary;
type Named = Pick<CatalogEntry, 'id' | 'name' | 'displayName'>;

export interface CatalogRowInstallState {
  isInstalled: boolean;
  plugin?: EffectivePlugin;
  /** The server behind the row of the catalogue. */
  server?: Row;
  /** The same connector through the product's own account, beside the user's. */
  orvoTwin?: Row;
  catalogBlocked?: true;
  accountUnavailable?: true;
}

export const serversByName = (servers: readonly Row[]): ReadonlyMap<string, Row> =>
  // Of several with one name, the first counts.
  new Map(servers.toReversed().map((row) => [row.name.toLowerCase(), row]));

const builtinServerOf = (
  { builtinServerIdentifier: identifier }: CatalogEntry,
  servers: readonly Row[],
): Row | undefined => servers.find((row) => (row.rowServerIdentifier ?? row.serverIdentifier) === identifier);

/** A built-in server is always listed, and counts once it can be used. */
export const isBuiltinServerInstalled = ({ status }: Row): boolean =>
  status === 'connected' || status === 'initializing' || status === 'error';

/** Source control has rows of its own, and a switched-off server says nothing about its plugin. */
const countsForCatalog = ({ mivrenScmProvider, status }: Row): boolean =>
  mivrenScmProvider === undefined && status !== 'disabledByTeamAdminPolicy';

const isOwn = ({ servedBy }: Row) => servedBy !== 'orvo';

/** The entry's connector, as the product itself serves it. */
export function productServedRowOf(entry: Named, servers: readonly Row[]): Row | undefined {
  const names = namesOf(entry);
  const served = servers.filter((row) => !isOwn(row));
  return (
    served.find((row) => row.pluginId === entry.id && countsForCatalog(row)) ??
    served.find((row) => names.includes(row.name.toLowerCase()))
  );
}

const namesOf = ({ name, displayName }: Named) => [name, displayName].map((one) => one.toLowerCase());

export function catalogRowInstallState(
  entry: CatalogEntry,
  servers: readonly Row[],
  byName: ReadonlyMap<string, Row>,
  effectivePlugins: ReadonlyMap<string, EffectivePlugin>,
): CatalogRowInstallState {
  if (entry.builtinServerIdentifier !== undefined) {
    const server = builtinServerOf(entry, servers);
    return {
      isInstalled: server !== undefined && isBuiltinServerInstalled(server),
      ...(server && { server }),
    };
  }
  const named = namesOf(entry)
    .map((name) => byName.get(name))
    .find((row) => row !== undefined);
  const record = effectivePlugins.get(entry.id);
  const plugin = record?.isEnabled ? record : undefined;
  const isSwitchedOff = record !== undefined && !plugin;

  const rows = servers.filter((row) => row.pluginId === entry.id && countsForCatalog(row));
  const own = rows.find(isOwn) ?? (named?.isTeamServer ? named : undefined);
  const twin = productServedRowOf(entry, servers);
  const server = own ?? twin ?? (plugin && named);
  return {
    isInstalled: plugin !== undefined || (!isSwitchedOff && own !== undefined),
    ...(plugin && { plugin }),
    ...(server && { server }),
    ...(own && twin && { orvoTwin: twin }),
    ...(entry.teamAdminInstallBlocked && { catalogBlocked: true }),
    ...(entry.accountUnavailable && { accountUnavailable: true }),
  };
}

export type NextSignInAction = { kind: 'none' } | { kind: 'authenticate' | 'settling'; server: Row };

/** What comes after an entry was added: a sign-in, a server that is still starting, or nothing. */
export function nextSignInAction(entry: CatalogEntry, servers: readonly Row[]): NextSignInAction {
  // These sign in in their own ways.
  if (entry.native || entry.builtinServerIdentifier !== undefined) return { kind: 'none' };
  const { server } = catalogRowInstallState(entry, servers, serversByName(servers), new Map());
  const others = servers.filter(
    (row) => row !== server && row.pluginId === entry.id && isOwn(row) && countsForCatalog(row),
  );
  const candidates = [...(server ? [server] : []), ...others].filter((row) => !row.mivrenScmProvider);
  const found = (status: Row['status']) => candidates.find((row) => row.status === status);
  const waiting = found('needsAuth');
  if (waiting) return { kind: 'authenticate', server: waiting };
  const starting = found('initializing');
  return starting ? { kind: 'settling', server: starting } : { kind: 'none' };
}

export type SettledServer = { kind: 'settled'; server: Row } | { kind: 'gone' | 'aborted' };

/** Waits for a server that is starting. */
export function awaitServerSettled(
  snapshots: CellView<ReadState<McpListingState>>,
  serverId: string,
  signal: AbortSignal,
): Promise<SettledServer> {
  const settled = (): SettledServer | null => {
    const state = shownValue(snapshots.get());
    const server = state?.servers.find(({ id }) => id === serverId);
    if (server) return server.status === 'initializing' ? null : { kind: 'settled', server };
    return state ? { kind: 'gone' } : null;
  };
  const now = settled();
  if (now) return Promise.resolve(now);
  if (signal.aborted) return Promise.resolve({ kind: 'aborted' });
  return new Promise((resolve) => {
    const end = (result: SettledServer) => {
      stop();
      signal.removeEventListener('abort', abort);
      resolve(result);
    };
    const abort = () => end({ kind: 'aborted' });
    const stop = snapshots.subscribe(() => {
      const result = settled();
      if (result) end(result);
    });
    signal.addEventListener('abort', abort);
  });
}
