import { expect, test, vi } from 'vitest';
import { createManualClock } from '../../../../foundation/timing/testing/manualClock.ts';
import { createCell } from '../../../../foundation/resources/cell.ts';
import { createFirstBotStore, type FirstBotDeps } from './firstBot.ts';

test.each([
  ['at once', 0],
  ['after neither could', 2],
])('two windows that onboard the same user make one Bot between them, %s', async (_, failures) => {
  const asked: string[] = [];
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
          asked.push(agentId);
          if (asked.length <= failures) throw new Error('unreachable');
          return { agent: { id: agentId } };
        },
      },
      mainAgent: { setMainAgent: async () => {} },
    } as unknown as FirstBotDeps);
  const windows = [open(), open()];
  const make = () => {
    for (const firstBot of windows) firstBot.make({ creatorContext: '', wasConnectScreenShown: false });
  };
  const kinds = () => windows.map(({ snapshots }) => snapshots.get().kind);
  make();
  if (failures > 0) {
    await vi.waitFor(() => expect(kinds()).toEqual(['failed', 'failed']));
    make();
  }
  await vi.waitFor(() => expect(kinds()).toEqual(['made', 'needless']));
  expect(asked).toHaveLength(failures + 1);
});
