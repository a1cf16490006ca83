import { afterAll, expect, test } from 'vitest';
import { readTranscriptEntry } from '../../card-formats/transcriptEntry.ts';
import type { BoxTray } from '../../contracts/coordinator/methods/trays.ts';
import { startLocalCloud } from '../startLocalCloud.ts';
import { hastyClock, openTestApp } from '../testing/testApp.ts';
import { botIds } from '../world/setup/startingIds.ts';

const cloud = await startLocalCloud({ clock: hastyClock, newAccounts: { bots: 'everyday' } });
afterAll(() => cloud.stop());
const app = await openTestApp(cloud);
const events = await app.openEvents();

/** How the turn ended, and each form that its entries took. */
async function turnOf(prompt: string) {
  const from = events.seen.length;
  await app.command('sendPrompt', { agentId: botIds.box, prompt, clientNonce: prompt });
  const settled = await events.until(
    ({ payload }) => payload.agent?.lastTurnSettlement?.clientNonce === prompt,
  );
  const entries = events.seen.slice(from).flatMap(({ payload }) => payload.entry ?? []);
  return { outcome: settled.payload.agent?.lastTurnSettlement?.outcome, entries };
}

test('asked what it can do, an everyday Bot names prompts from the scripts of every area', async () => {
  const { entries } = await turnOf('What can you do?');
  expect(entries.at(-1)?.message?.content).toMatch(/stand-in.*`markdown`.*`react`.*`approve`/s);
});

test.each([
  'markdown',
  'chips',
  'code',
  'diagram',
  'hostile',
  'events',
  'exchange',
  'notice',
  'reply',
  'work',
  'labeler',
])('"%s" writes entries that the app can read', async (prompt) => {
  const { outcome, entries } = await turnOf(prompt);
  expect(outcome).toBe('completed');
  expect(entries.map(readTranscriptEntry)).toEqual(entries);
  expect(entries.at(-1)?.message?.content ?? '').not.toContain('stand-in');
});

test('"stream" grows to 20 kB in 300 updates', async () => {
  const { entries } = await turnOf('stream 1000');
  const texts = entries.flatMap(({ streaming, message }) => (streaming && message?.content) || []);
  expect(texts).toHaveLength(300);
  expect(Math.round((texts.at(-1)?.length ?? 0) / 1000)).toBe(20);
});

test('a turn that fails in the box leaves a tray until it is dismissed', async () => {
  await turnOf('fail timeout');
  await turnOf('fail usage_limit');
  const [first, second] = await app.command<BoxTray[]>('getTrays');
  await app.command('dismissTray', { id: first?.id });
  expect(await app.command('getTrays')).toEqual([
    { ...second, agentId: botIds.box, errorKind: 'usage_limit' },
  ]);
});
