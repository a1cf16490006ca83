import { expect, test, vi } from 'vitest';
import { texts } from '../../platform/messages/activeCatalog.ts';
import type { AlertRequest } from '../../client/notices/alert.ts';
import { type AgentRow, blankRow } from '../../client/roster/agentRow.ts';
import { type DeleteAgentsFlow, runDeleteAgentsFlow } from './deleteAgents.ts';

async function run(
  rows: Partial<AgentRow>[],
  deleteAgents: DeleteAgentsFlow['deleteAgents'],
  isAgreed = true,
  isSameAccount = () => true,
) {
  const shown: AlertRequest[] = [];
  const alert = async (request: AlertRequest) => shown.push(request) > 0 && isAgreed;
  await runDeleteAgentsFlow({
    agents: rows.map((row, index) => ({ ...blankRow(`id${index}`), name: `N${index}`, ...row })),
    texts: texts.get(),
    alert: { alert, alertWhenFree: alert },
    deleteAgents,
    isSameAccount,
    async readFreshAccess(serverId) {
      if (serverId === 'away') throw new Error('away');
      return { teamRowOn: serverId === 'shared', creatorUserId: 1, entries: [] };
    },
  });
  return shown;
}

const group = { isGroup: true };
const teamBot = (serverId: string) => ({ visibility: 'team', serverId }) as const;

test.each<[Partial<AgentRow>[], string, RegExp]>([
  [[group], 'Delete “N0”', /The Bots in it stay/],
  [[group, group], 'Delete 2 groups', /N0 and N1 will be deleted/],
  [[group, teamBot('shared')], 'Delete 2 Bots', /Others lose/],
  [[teamBot('away')], 'Delete “N0”', /Everyone it is shared with/],
  [[teamBot('alone')], 'Delete “N0”', /Its conversation/],
  [
    [{ isMessagingGroupBot: true, teamsConnected: true }],
    'Delete “N0”',
    /four people\. This also removes it/,
  ],
])('deleting %j asks first, and a no deletes nothing', async (rows, title, words) => {
  const deleteAgents = vi.fn();
  const [question] = await run(rows, deleteAgents, false);
  expect(question?.title).toBe(title);
  expect(JSON.stringify(question)).toMatch(words);
  expect(deleteAgents).not.toHaveBeenCalled();
});

test.each<[DeleteAgentsFlow['deleteAgents'], string[]]>([
  [
    async () => ({ transcript: [], failedAgentIds: ['id0'], refusedAgentIds: ['id1'] }),
    ['Couldn’t delete N1', 'Couldn’t delete N0'],
  ],
  [() => Promise.reject(new Error('away')), ['Couldn’t delete N0 and N1']],
])('Bots that couldn’t be deleted are named, refused ones first (%#)', async (deleteAgents, titles) => {
  expect((await run([{}, {}], deleteAgents)).slice(1).map(({ title }) => title)).toEqual(titles);
});

test('a yes that comes after a change of account deletes nothing', async () => {
  const deleteAgents = vi.fn();
  await run([{}], deleteAgents, true, vi.fn().mockReturnValueOnce(true).mockReturnValue(false));
  expect(deleteAgents).not.toHaveBeenCalled();
});
