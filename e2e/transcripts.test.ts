import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { journey } from './harness/journey.ts';

const app = journey({ world: {}, signedIn: true });

const rows = () => app.page.getByRole('log').getByRole('article');

async function talk(bot: string, text: string) {
  await app.chat.send(text);
  await app.chat.said(bot, text).waitFor();
}

async function expectEachOnce(bot: string, texts: readonly string[]) {
  for (const text of texts)
    for (const speaker of ['You', bot]) await expect.poll(() => app.chat.said(speaker, text).count()).toBe(1);
}

/** How often a text occurs in the stored ends of the conversations. */
function timesKept(text: string): number {
  const folder = join(app.dataFolder, 'client-persistence');
  const stored = readdirSync(folder)
    .filter((name) => !name.endsWith('.tmp'))
    .map((name) => readFileSync(join(folder, name), 'utf8'));
  return (
    stored
      .filter((entry) => entry.includes('acceptedSequenceHint'))
      .join('')
      .split(text).length - 1
  );
}

/** Returns a check of whether the current rows are still the same elements. */
async function holdRows() {
  // Rows further up may be unmounted.
  const held = (await rows().elementHandles()).slice(-4);
  expect(held.length).toBeGreaterThan(0);
  return () => app.page.evaluate((elements) => elements.every((row) => row.isConnected), held);
}

const BOTS = ['Box Bot', 'Server Bot'];
const saidTo = (bot: string) =>
  ['Apples', 'Bananas', 'Cherries', 'Dates'].map((fruit) => `${fruit} for ${bot}`);

test.each(BOTS)(
  '%s: after repeated, lost and cut-off events, each row is there exactly once',
  async (bot) => {
    const { control } = app.cloud;
    const disturbances =
      bot === 'Box Bot'
        ? [
            () => control.disturbNextEvent({ disturbance: 'repeated' }),
            () => control.disturbNextEvent({ disturbance: 'lost' }),
            () => control.cutEventStreams({ kind: 'restart' }),
          ]
        : [control.repeatWatchedRows, control.endWatchStreams, control.repeatWatchedRows];
    await app.chat.botRow(bot).click();
    for (const [index, text] of saidTo(bot).entries()) {
      await talk(bot, text);
      await disturbances[index]?.();
    }
    await expectEachOnce(bot, saidTo(bot));
    await talk(bot, `Last of ${bot}`);
  },
);

test('after a restart, the last rows show before the cloud answers, and then stay in place', async () => {
  const { control } = app.cloud;
  const holdReads = async () => {
    for (const call of ['openAgentTail', 'getAgentTranscriptTail', 'ListOrvoBotTranscriptEntries'])
      await control.setFault({ call, does: { kind: 'hold-reply' } });
  };
  // The prompt, its rich text, and the echo.
  for (const bot of BOTS) await expect.poll(() => timesKept(`Last of ${bot}`)).toBe(3);
  await app.quit();
  for (const [index, bot] of BOTS.toReversed().entries()) {
    await holdReads();
    // The start reopens the chat that was open.
    await (index === 0 ? app.start() : app.chat.botRow(bot).click());
    await app.chat.said(bot, `Last of ${bot}`).waitFor();
    const areRowsTheSame = await holdRows();

    await control.clearFaults();
    await talk(bot, 'Good morning');
    expect(await areRowsTheSame()).toBe(true);
    await expectEachOnce(bot, saidTo(bot));
  }
});

test('the last rows show offline too, and conversations go on by themselves once the network is back', async () => {
  await app.quit();
  await app.cloud.control.setReachable({ isReachable: false });
  await app.start();
  try {
    for (const bot of BOTS.toReversed()) {
      await app.chat.botRow(bot).click();
      await app.chat.said(bot, `Last of ${bot}`).waitFor();
    }
  } finally {
    await app.cloud.control.setReachable({ isReachable: true });
  }
  // The first chat is still open, and nothing requests it again.
  for (const bot of BOTS) {
    await app.chat.botRow(bot).click();
    await talk(bot, 'Back again');
  }
});

test.each(BOTS)('%s: a long conversation opens at its end, and its rows stay while it grows', async (bot) => {
  await app.chat.botRow(bot).click();
  await app.chat.send('history 80');
  await expect.poll(() => app.chat.said('You', 'Good morning').count()).toBe(0);
  await talk(bot, 'After all that');
  expect(await rows().count()).toBeGreaterThan(10);
  const areRowsTheSame = await holdRows();
  await talk(bot, 'One more');
  expect(await areRowsTheSame()).toBe(true);
});
