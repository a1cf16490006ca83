import { expect, test, vi } from 'vitest';
import type { TailnetChoice, TeamTailnets } from '../../../contracts/host/tailnets.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../testing/testClient.ts';
import { createTestHost } from '../testing/testHost.ts';

test('a change of a team’s tailnets keeps what others have added meanwhile', async () => {
  const host = createTestHost();
  const tailnetsWith = (...magicDnsSuffixes: string[]): TeamTailnets => ({
    teams: [{ teamId: 7, available: true, enabled: true, canManage: true, magicDnsSuffixes }],
  });
  let now = tailnetsWith('a.ts.net');
  const written = vi.fn<(change: unknown) => void>();
  Object.assign(host.handlers, { getTeamTailnets: () => now, setTeamTailnets: written });
  const { client } = await openTestClient(host, createManualClock());
  const { teamTailnets } = client;
  await teamTailnets.load();

  now = tailnetsWith('a.ts.net', 'b.ts.net');
  await teamTailnets.editTeam(7, { kind: 'add', magicDnsSuffix: 'c.ts.net' });
  await teamTailnets.editTeam(7, { kind: 'remove', magicDnsSuffix: 'a.ts.net' });
  host.handlers.getTeamTailnets = () => {
    throw new Error('unreachable');
  };
  await expect(teamTailnets.editTeam(7, { kind: 'disable' })).rejects.toThrow('couldn’t be read');
  expect(written.mock.calls.map(([change]) => change)).toEqual([
    { teamId: 7, magicDnsSuffixes: ['a.ts.net', 'b.ts.net', 'c.ts.net'] },
    { teamId: 7, magicDnsSuffixes: ['b.ts.net'] },
  ]);
});

test('a tailnet change whose answer was lost counts if it was stored', async () => {
  const host = createTestHost();
  let suffixes = ['a.ts.net'];
  let choice: TailnetChoice = { kind: 'personal' };
  let isStored = true;
  const storeUnanswered = (store: () => void) => {
    if (isStored) store();
    throw new Error('unanswered');
  };
  Object.assign(host.handlers, {
    getTeamTailnets: (): TeamTailnets => ({
      teams: [{ teamId: 7, available: true, enabled: true, canManage: true, magicDnsSuffixes: suffixes }],
      active: { choice, chosen: true },
    }),
    setTeamTailnets: (change: { magicDnsSuffixes: string[] }) =>
      storeUnanswered(() => (suffixes = change.magicDnsSuffixes)),
    setActiveTailnet: (change: { choice: TailnetChoice }) => storeUnanswered(() => ({ choice } = change)),
  });
  const { client } = await openTestClient(host, createManualClock());
  const { teamTailnets } = client;
  await teamTailnets.load();
  await teamTailnets.editTeam(7, { kind: 'add', magicDnsSuffix: 'b.ts.net' });
  await teamTailnets.setActive({ kind: 'personal', accountKey: 'office' });
  expect(teamTailnets.snapshots.get()).toMatchObject({
    value: {
      teams: [{ magicDnsSuffixes: ['a.ts.net', 'b.ts.net'] }],
      active: { choice: { accountKey: 'office' } },
    },
  });

  isStored = false;
  await expect(teamTailnets.editTeam(7, { kind: 'disable' })).rejects.toThrow();
  await expect(teamTailnets.setActive({ kind: 'personal' })).rejects.toThrow();
});

test('a refused bank link says why, and can be tried again', async () => {
  const host = createTestHost();
  const startFinanceLink = () => ({ status: 'started', authorizationUrl: 'https://bank.example/link' });
  Object.assign(host.handlers, {
    startFinanceLink,
    openExternal: () => {},
    getFinanceOverview: () => ({ connections: [], pendingLinkSessions: 0 }),
  });
  const { client } = await openTestClient(host, createManualClock());
  const { banks } = client;
  const settle = (outcome: object) =>
    host.emit('mcp-auth-settled', {
      serverId: 'finance',
      accountKey: 'default',
      serverName: 'finance',
      serverUrl: '',
      requestingAgentId: null,
      ...outcome,
    });
  await banks.startLink();
  expect(banks.link.get()).toEqual({ status: 'waiting' });
  settle({ outcome: 'cancelled', failureDetail: 'No bank was linked.' });
  await vi.waitFor(() =>
    expect(banks.link.get()).toEqual({ status: 'failed', detail: 'No bank was linked.' }),
  );
  await banks.startLink();
  settle({});
  await vi.waitFor(() => expect(banks.link.get()).toEqual({ status: 'idle' }));
});
