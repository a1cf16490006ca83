import { expect, test, vi } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../testing/testClient.ts';
import { createTestHost } from '../testing/testHost.ts';
import { TambClientProvider } from '../useClient.tsx';
import type { ThreadTrayFacts } from './threadTray.ts';
import { useThreadsTray } from './useThreadsTray.ts';

const factsOf = (facts: ThreadTrayFacts) => facts;

function Tray({ lastMessageAtMs, areKnown }: { lastMessageAtMs: number; areKnown: boolean }) {
  const run = { id: 'run', isWorking: false, lastMessageAtMs };
  return useThreadsTray('bot', [run], factsOf, false, areKnown).active.map(({ id }) => id);
}

test('a run that began long ago shows once it is known to have been active since', async () => {
  const clock = createManualClock();
  const { client } = await openTestClient(createTestHost(), clock);
  const tray = (lastMessageAtMs: number, areKnown: boolean) => (
    <TambClientProvider client={client}>
      <Tray {...{ lastMessageAtMs, areKnown }} />
    </TambClientProvider>
  );
  const { container, render } = await mount(tray(-1e12, false));
  // Once the conversation is loaded, the runs are placed anew, too.
  await vi.waitUntil(() => client.transcript.conversationFor('bot').get().loadState === 'ready');
  expect(container.textContent).toBe('');
  await render(tray(clock.now(), true));
  expect(container.textContent).toBe('run');
});
