import type { McpServerSummary } from '../../../../contracts/host/connectors.ts';

export interface ConnectorServers {
  key: string;
  name: string;
  serverIds: readonly string[];
}

type Row = Pick<McpServerSummary, 'id' | 'name' | 'pluginId' | 'pluginDisplayName'>;

/** Servers of the product itself, or of this computer, have no numeric id. */
const SERVER_ID = /^\d+$/;

/** To the user, a connector with several servers or accounts is one. */
export function groupConnectorServerIds(rows: Iterable<Row>): ConnectorServers[] {
  const byKey = new Map<string, { name: string; ids: Set<string> }>();
  for (const { id, name, pluginId, pluginDisplayName } of rows) {
    if (!SERVER_ID.test(id)) continue;
    const key = pluginId ?? name;
    const known = byKey.get(key) ?? { name: pluginDisplayName ?? name, ids: new Set() };
    known.ids.add(id);
    byKey.set(key, known);
  }
  return [...byKey]
    .map(([key, { name, ids }]) => ({ key, name, serverIds: [...ids].toSorted() }))
    .toSorted((one, other) => one.name.localeCompare(other.name));
}
