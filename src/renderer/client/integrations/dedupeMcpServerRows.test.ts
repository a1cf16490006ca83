import { expect, test } from 'vitest';
import { dedupeMcpServerRows, type McpServerIdentity } from './dedupeMcpServerRows.ts';

const row = (name: string, fields: Partial<McpServerIdentity> = {}) => ({
  name,
  status: 'connected',
  ...fields,
});

test('one row for each connector and account, the user’s own before the team’s', () => {
  const rows = [
    row('of the team', { pluginId: 'p', accountKey: 'a', isTeamServer: true }),
    row('own', { pluginId: 'p', accountKey: 'a' }),
    row('other account', { pluginId: 'p', accountKey: 'b' }),
    row('forbidden', { status: 'disabledByTeamAdminPolicy' }),
    row('no plugin', { isTeamServer: true }),
    row('code', { mivrenScmProvider: 'github', rowServerIdentifier: '1' }),
    row('code again', { mivrenScmProvider: 'github', rowServerIdentifier: '2' }),
  ];
  expect(dedupeMcpServerRows(rows).map(({ name }) => name)).toEqual(['own', 'other account', 'code']);
});
