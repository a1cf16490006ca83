import { expect, test } from 'vitest';
import type { McpServerSummary } from '../../../contracts/host/connectors.ts';
import { resolveConnectorTarget } from './cardTarget.ts';

const row = (id: string, serverIdentifier: string, more: Partial<McpServerSummary> = {}) =>
  ({ id, name: `Server ${id}`, serverIdentifier, isTeamServer: false, ...more }) as McpServerSummary;
const rows = [
  row('1', 'mail#home', { name: 'Mail' }),
  row('1', 'mail#work', { name: 'Mail' }),
  row('2', 'notes-of-team', { name: 'Notes', isTeamServer: true }),
  row('3', 'notes', { name: 'notes' }),
];

test.each([
  ['one of several accounts', { serverId: 'mail#work', connector: 'Mail' }, 'mail#work', 2],
  ['a server with several accounts', { serverId: '1', connector: 'Mail' }, 'mail#home', 2],
  ['a server that was added anew', { serverId: '99', connector: 'Mail' }, 'mail#home', 2],
  ['a name, the user’s own first', { connector: 'Notes' }, 'notes', 1],
  ['what isn’t there', { serverId: '99', connector: 'Chess' }, undefined, 0],
])('a card is about %s', (_, offer, named, accounts) => {
  const target = resolveConnectorTarget(rows, offer);
  const targets = target?.kind === 'ambiguous' ? target.targets : target ? [target.target] : [];
  const preferred = target?.kind === 'ambiguous' ? target.preferredTarget : target?.target;
  expect([preferred?.serverIdentifier, targets.length]).toEqual([named, accounts]);
});
