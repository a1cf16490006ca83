import { expect, test, vi } from 'vitest';
import { englishTexts } from '../../../../foundation/messages/testing/englishTexts.ts';
import { createCell } from '../../../../foundation/resources/cell.ts';
import type { AgentRow } from '../../../client/roster/agentRow.ts';
import { createSidebarState } from '../sidebarState.ts';
import type { ActionDeps } from './actionDeps.ts';
import { createBotActions } from './botActions.ts';

const rows = [
  { id: 'own', name: 'Own' },
  { id: 'main', name: 'Main' },
  { id: 'shared', name: 'Shared', viewerIsOwner: false },
  { id: 'default', name: 'Default', isTeamDefault: true },
] as AgentRow[];

test.each([
  [['own', 'shared', 'default'], ['own']],
  [['own', 'main'], []],
])('confirming to delete %j deletes %j', async (asked, expected) => {
  const deleted: string[] = [];
  const client = {
    accountScope: () => new AbortController().signal,
    alert: { alert: async () => true },
    mainAgent: { snapshots: createCell({ kind: 'known', agentId: 'main' }) },
    roster: {
      snapshots: createCell({ agents: { rows } }),
      async deleteAgents(ids: string[]) {
        deleted.push(...ids);
        return {};
      },
    },
  } as unknown as ActionDeps['client'];
  const bots = createBotActions({
    client,
    state: createSidebarState(),
    texts: englishTexts,
    showToast: vi.fn(),
  });

  bots.requestDelete(rows.filter(({ id }) => asked.includes(id)));
  await new Promise((resolve) => setTimeout(resolve));
  expect(deleted).toEqual(expected);
});
