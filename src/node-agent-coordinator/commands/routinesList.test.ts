import { expect, test } from 'vitest';
import type { ServerReadReply } from '../../contracts/coordinator/serverReadReply.ts';
import { createRoutinesList } from './routinesList.ts';

const row = (agentId: string, id: string) => ({ agentId, automation: { id } });
const entry = (agentId: string, ...ids: string[]) => ({ agentId, automations: ids.map((id) => ({ id })) });
const ok = (value: unknown): ServerReadReply => ({ status: 'ok', value });
const unimplemented: ServerReadReply = { status: 'unimplemented', scope: 'server' };
const boxRows = [row('b1', 'box'), row('s1', 'stale'), row('s2', 'stale')];

interface Setting {
  serverAgentIds?: string[];
  batch?: ServerReadReply;
  single?: Record<string, ServerReadReply>;
  box?: unknown;
}

const cases: [what: string, setting: Setting, rows: unknown][] = [
  ["without Bots of the backend the box's list comes as it is", { serverAgentIds: [], box: 'odd' }, 'odd'],
  [
    "the backend's rows take the place of the box's",
    { batch: ok([entry('s1', 'a'), entry('s2')]) },
    [row('b1', 'box'), row('s1', 'a')],
  ],
  [
    'a Bot that the backend can not tell of keeps the rows of the box',
    { batch: ok([entry('s1', 'a'), { ...entry('s2'), unavailable: true }]) },
    [row('b1', 'box'), row('s2', 'stale'), row('s1', 'a')],
  ],
  [
    'Bots that are read one by one keep their places',
    {
      batch: ok([{ ...entry('s1'), readIndividually: true }, entry('s2', 'b')]),
      single: { s1: ok([{ id: 'a' }]) },
    },
    [row('b1', 'box'), row('s1', 'a'), row('s2', 'b')],
  ],
  [
    'an older backend is asked for each Bot',
    {
      batch: unimplemented,
      single: { s1: ok([{ id: 'a' }]), s2: { status: 'unimplemented', scope: 'agent' } },
    },
    [row('b1', 'box'), row('s2', 'stale'), row('s1', 'a')],
  ],
  [
    "without the box there are the backend's rows",
    { batch: ok([entry('s1', 'a'), entry('s2')]), box: new Error('down') },
    [row('s1', 'a')],
  ],
  ['without box and backend there is no list', { batch: unimplemented, box: new Error('down') }, 'down'],
  [
    'an entry that says two things spoils the list',
    {
      batch: ok([{ ...entry('s1'), unavailable: true, readIndividually: true }, entry('s2')]),
    },
    'Invalid server routines reply',
  ],
  ['a missing entry spoils the list', { batch: ok([entry('s1')]) }, 'Invalid server routines reply'],
];
test.each(cases)('%s', async (_, { serverAgentIds = ['s1', 's2'], batch, single, box = boxRows }, rows) => {
  const list = createRoutinesList({
    async callGateway() {
      if (box instanceof Error) throw box;
      return box;
    },
    serverRead: async (method, args) =>
      (method === 'listAccountAutomations' ? batch : single?.[(args as { id: string }).id]) ?? unimplemented,
    serverAgentIds: () => serverAgentIds,
    noteBoxRoutines() {},
    log() {},
  });
  expect(await list().catch((error: Error) => error.message)).toEqual(rows);
});
