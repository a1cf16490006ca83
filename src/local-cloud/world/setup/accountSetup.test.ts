import { expect, test } from 'vitest';
import { authPaths } from '../../../contracts/host/backendWire.ts';
import { AccountMethods } from '../../../proto/duzaziru/v1/account_pb.js';
import { AgentsMethods } from '../../../proto/duzaziru/v1/agents_pb.js';
import type { botRow } from '../../gateway/events.ts';
import { startLocalCloud } from '../../startLocalCloud.ts';
import { beginLogin, openTestApp, postJson, type TailReply } from '../../testing/testApp.ts';
import { botIds } from './startingIds.ts';

test.each([
  ['everyday' as const, 9],
  [50, 50],
  [0, 0],
])('an account can begin with Bots: %s', async (bots, count) => {
  const cloud = await startLocalCloud({ newAccounts: { bots } });
  const { client, command } = await openTestApp(cloud);
  const rows = await command<ReturnType<typeof botRow>[]>('listAgents');
  expect(new Set(rows.map((row) => row.name)).size).toBe(count);
  for (const { id, newestEntryId } of rows.filter((row) => !row.harness)) {
    const { entries } = await command<TailReply>('getAgentTranscriptTail', { id, limit: 1 });
    expect(entries[0]?.id ?? null).toBe(newestEntryId);
  }
  const { agents } = await client('OrvoBotService', AgentsMethods).listOrvoBotAgents({});
  expect(agents.map((agent) => agent.agentId)).toEqual(rows.map((row) => row.id));
  const onServer = agents.flatMap(({ agentId, harness }) => (harness === 'temporal' ? agentId : []));
  expect(onServer).toEqual(rows.flatMap((row) => (row.harness ? row.id : [])));
  await cloud.stop();
});

test('a long history can be read back to its first row', async () => {
  const cloud = await startLocalCloud({ newAccounts: { bots: 2000, history: 10_000 } });
  const { command } = await openTestApp(cloud);
  expect(await command('countAgents')).toBe(2000);
  const tail = (args: object) =>
    command<TailReply>('getAgentTranscriptTail', { id: botIds.box, limit: 1, ...args });
  expect((await tail({})).entries).toMatchObject([{ seq: 10_000 }]);
  expect((await tail({ beforeSeq: 2 })).entries).toMatchObject([{ content: 'Question 1' }]);
  await cloud.stop();
});

test('a new account has its teams, which can be chosen at sign-in and removed later', async () => {
  const teams = [7, 8].map((id) => ({ id, name: `Team ${id}` }));
  const cloud = await startLocalCloud({ newAccounts: { teams } });
  const { client } = await openTestApp(cloud);
  const teamsNow = async () => (await client('DashboardService', AccountMethods).getTeams({})).teams;
  expect(await teamsNow()).toMatchObject(teams);
  const login = beginLogin(cloud.addresses);
  await cloud.control.approveLogin({ url: login.url, teamId: 7 });
  const polled = await postJson(`${cloud.addresses.backend}${authPaths.poll}`, login.poll);
  expect(await polled.json()).toMatchObject({ selectedTeamId: 7 });
  await cloud.control.setTeams({ teams: teams.slice(1) });
  expect(await teamsNow()).toMatchObject([{ id: 8, isDirectMember: true }]);
  await cloud.stop();
});
