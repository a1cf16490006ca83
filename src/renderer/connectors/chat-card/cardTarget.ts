import type { McpServerSummary } from '../../../contracts/host/connectors.ts';
import type { ConnectorOffer } from '../../../card-formats/connectorOffers.ts';
import type { CatalogEntry } from '../catalog/catalogEntry.ts';

type Row = McpServerSummary;

export type ConnectorTarget =
  | { kind: 'resolved'; target: Row }
  /** The same server for several accounts, or by several ways. */
  | { kind: 'ambiguous'; targets: readonly Row[]; preferredTarget: Row };

const TEAM_TAILNETS = 'tailscale-team';

const isTeamTailnet = ({ isTeamServer, name }: Row) => isTeamServer && /^tailscale\b/i.test(name);
const notOfTeamFirst = (rows: readonly Row[]) => rows.find((row) => !row.isTeamServer) ?? rows[0];

const targetOf = (targets: readonly Row[], preferred = targets[0]): ConnectorTarget | null => {
  if (!preferred) return null;
  return targets.length === 1
    ? { kind: 'resolved', target: preferred }
    : { kind: 'ambiguous', targets, preferredTarget: preferred };
};

const spelled = (name: string) => name.toLowerCase().replaceAll(/[^\p{L}\p{N}]/gu, '');

/** The row that a Bot means. One that was removed and added again has another id, but still its name. */
export const resolveConnectorTarget = (
  rows: readonly Row[],
  { serverId, connector }: Pick<ConnectorOffer, 'connector' | 'serverId'>,
): ConnectorTarget | null => (serverId ? targetBy(rows, serverId) : null) ?? targetBy(rows, connector);

/** Finds it by whichever of its names the Bot knows. */
function targetBy(rows: readonly Row[], identifier: string): ConnectorTarget | null {
  const exact = rows.find((row) => row.serverIdentifier === identifier);
  if (exact)
    return targetOf(
      rows.filter(({ id }) => id === exact.id),
      exact,
    );
  if (identifier === TEAM_TAILNETS) return targetOf(rows.filter(isTeamTailnet));
  const sameId = rows.filter(({ id }) => id === identifier);
  if (sameId.length > 0) return targetOf(sameId, notOfTeamFirst(sameId));

  const wanted = spelled(identifier);
  const named = notOfTeamFirst(
    rows.filter(
      ({ name, pluginId, rowServerIdentifier, pluginDisplayName = '' }) =>
        [pluginId, rowServerIdentifier].includes(identifier) ||
        [name, pluginDisplayName].some((one) => wanted !== '' && spelled(one) === wanted),
    ),
  );
  return named
    ? targetOf(
        rows.filter(({ id }) => id === named.id),
        named,
      )
    : null;
}

/** Which server the card shows, and under which name. */
export function preferredCardTarget(
  rows: readonly Row[],
  { preferred, ...own }: ConnectorOffer,
): Pick<ConnectorOffer, 'connector' | 'serverId'> {
  if (!preferred) return own;
  const names = (id: string | undefined) => (row: Row) =>
    id !== undefined && (row.serverIdentifier === id || row.rowServerIdentifier === id);
  const row = rows.find(names(preferred.serverId));
  if (row) return { serverId: preferred.serverId, connector: row.name };
  return rows.some(names(own.serverId)) ? own : preferred;
}

/** For a connector that the user doesn't have yet. */
export function catalogEntryNamed(
  catalog: readonly CatalogEntry[],
  { connector, serverId }: Pick<ConnectorOffer, 'connector' | 'serverId'>,
): CatalogEntry | undefined {
  const wanted = spelled(connector);
  return catalog.find(
    ({ id, name, pluginName = '', displayName }) =>
      id === serverId ||
      id === connector ||
      [name, pluginName, displayName].some((one) => spelled(one) === wanted),
  );
}
