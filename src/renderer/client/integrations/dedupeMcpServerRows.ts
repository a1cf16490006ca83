/** What tells one row of the connectors from another. */
export interface McpServerIdentity {
  status: string;
  name: string;
  accountKey?: string;
  pluginId?: string;
  isTeamServer?: boolean;
  rowServerIdentifier?: string;
  /** The source-control service that the row reaches through the user's account here. */
  mivrenScmProvider?: string;
}

/** One row for each connector and account. The user's own stands before the team's. */
export function dedupeMcpServerRows<Row extends McpServerIdentity>(rows: readonly Row[]): Row[] {
  const shown = rows.filter(
    ({ status, isTeamServer, pluginId }) =>
      status !== 'disabledByTeamAdminPolicy' && !(isTeamServer && pluginId === undefined),
  );
  const scmIdentifiers = new Map<string, string | undefined>();
  for (const { mivrenScmProvider: provider, rowServerIdentifier } of shown)
    if (provider !== undefined && !scmIdentifiers.has(provider))
      scmIdentifiers.set(provider, rowServerIdentifier);

  const keyOf = ({ mivrenScmProvider, pluginId, name, accountKey = '' }: Row) =>
    mivrenScmProvider === undefined
      ? `${pluginId ?? name}\0${accountKey}`
      : `scm\0${scmIdentifiers.get(mivrenScmProvider)}`;
  const byKey = new Map<string, Row>();
  for (const row of shown) {
    const known = byKey.get(keyOf(row));
    if (!known || (known.isTeamServer && !row.isTeamServer)) byKey.set(keyOf(row), row);
  }
  return [...byKey.values()];
}
