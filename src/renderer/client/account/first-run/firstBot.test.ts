import { expect, test, vi } from 'vitest';
import { createManualClock } from '../../../../foundation/timing/testing/manualClock.ts';
import { createCell } from '../../../../foundation/resources/cell.ts';
import { createFirstBotStore, type FirstBotDeps } from './firstBot.ts';

test('two windows that show somebody around make one Bot between them', async () => {
  const made: string[] = [];
  let hasSeen = false;
  const open = () =>
    createFirstBotStore({
      clock: createManualClock(),
      session: { accountSlot: createCell('ada'), accountScope: () => new AbortController().signal },
      desktop: {
        getOnboardingSeen: async () => hasSeen,
        async setOnboardingSeen() {
          hasSeen = true;
          return 'noted';
        },
      },
      roster: {
        // The other window hears of the new Bot late.
        snapshots: createCell({ agents: { rows: [] } }),
        async createAgentFromTemplate({ agentId }: { agentId: string }) {
          made.push(agentId);
          return { agent: { id: agentId } };
        },
      },
      mainAgent: { setMainAgent: async () => {} },
    } as unknown as FirstBotDeps);
  const windows = [open(), open()];
  for (const firstBot of windows) firstBot.make({ creatorContext: '', wasConnectScreenShown: false });
  const kinds = () => windows.map(({ snapshots }) => snapshots.get().kind);
  await vi.waitFor(() => expect(kinds()).toEqual(['made', 'needless']));
  expect(made).toHaveLength(1);
});
