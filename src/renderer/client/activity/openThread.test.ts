import { expect, test, vi } from 'vitest';
import { createThreadOpener, type OpenThreadDeps } from './openThread.ts';

test.each([
  [['made'], 1],
  [['begun by the Bot', 'made'], 0],
])('of the new threads %s, %d opens', async (ids, count) => {
  const listed: { id: string }[] = [{ id: 'old' }];
  const opener = createThreadOpener({
    source: {
      getAgentTasks: async () => ({ tasks: [...listed], automationTasks: [] }),
      async createThreadFromMessage() {
        listed.unshift(...ids.map((id) => ({ id })));
        return null;
      },
    },
    lists: { refresh() {} },
    selection: { readSelectCount: () => 0 },
    session: { accountScope: () => new AbortController().signal },
  } as unknown as OpenThreadDeps);
  const show = vi.fn();
  await opener.startThread({ agentId: 'bot', entryId: 'entry' }, { whenReady: async () => {}, show });
  expect(show).toHaveBeenCalledTimes(count);
});
