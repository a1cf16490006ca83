import { expect, test, vi } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../testing/testClient.ts';
import { createTestHost } from '../testing/testHost.ts';

test('the host hears which Bot is viewed, and when writing begins, goes on after a long pause, and ends', async () => {
  const host = createTestHost();
  const { agentId } = host.coordinatorOf('ada');
  const [viewed, composing]: [unknown[], unknown[]] = [[], []];
  host.handlers.setViewingAgent = (report) => void viewed.push(report.agentId);
  host.handlers.setComposingAgent = (report) => void composing.push(report.composing);
  const { client, clock } = await openTestClient(host, createManualClock());
  await vi.waitUntil(() => viewed.includes(agentId));

  const typed = [
    [' ', 0],
    ['H', 1_000],
    ['He', 239_000],
    ['Hel', 240_000],
    ['', 0],
  ] as const;
  for (const [prompt, afterMs] of typed) {
    await clock.advance(afterMs);
    client.drafts.setDraftText(agentId, { prompt });
  }
  client.selection.select(agentId);
  await clock.advance(0);
  expect(composing).toEqual([true, false, true, false]);
  expect(viewed.filter(Boolean)).toEqual([agentId]);
});
