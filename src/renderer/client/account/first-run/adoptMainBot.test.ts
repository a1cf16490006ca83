import { expect, test } from 'vitest';
import { createCell } from '../../../../foundation/resources/cell.ts';
import { type AgentRow, blankRow, SERVER_HARNESS } from '../../roster/agentRow.ts';
import type { MainAgentPointer } from '../../roster/mainAgent.ts';
import { EMPTY_ROSTER } from '../../roster/rosterSnapshot.ts';
import { createMainBotAdoption } from './adoptMainBot.ts';

const [orvo, pip]: AgentRow[] = ['orvo', 'pip'].map((id) => ({ ...blankRow(id), harness: SERVER_HARNESS }));
const teammates: AgentRow = { ...pip!, viewerIsOwner: false };
const rosterOf = (rows: AgentRow[]) => ({
  ...EMPTY_ROSTER,
  agents: { ...EMPTY_ROSTER.agents, rows },
  hasCompleteRoster: true,
  hasCompleteTemporalRoster: true,
});

test.each<[string, { rows: AgentRow[]; mainId?: string; isNewcomer?: boolean }, string[]]>([
  ['the only Bot that the user has', { rows: [orvo!, teammates] }, ['orvo']],
  ['none of two', { rows: [orvo!, pip!] }, []],
  ['none beside a main one', { rows: [orvo!], mainId: 'orvo' }, []],
  ['none that is being made', { rows: [orvo!], isNewcomer: true }, []],
  ['no Bot that has come later', { rows: [] }, []],
])('a start makes %s the main Bot', async (_, { rows, mainId = null, isNewcomer = false }, expected) => {
  const roster = createCell(EMPTY_ROSTER);
  const pointer = createCell<MainAgentPointer>({ kind: 'unknown' });
  const chosen: string[] = [];
  const { dispose } = createMainBotAdoption({
    roster: { snapshots: roster },
    mainAgent: { snapshots: pointer, setMainAgent: async (id) => void chosen.push(id) },
    onboardedThisSession: createCell(isNewcomer),
  });
  pointer.set({ kind: 'known', agentId: mainId });
  roster.set(rosterOf(rows));
  await Promise.resolve();
  roster.set(rosterOf([orvo!]));
  await Promise.resolve();
  dispose();
  expect(chosen).toEqual(expected);
});
