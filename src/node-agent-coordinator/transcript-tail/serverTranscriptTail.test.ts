import { expect, test, vi } from 'vitest';
import { type Clock, realClock } from '../../foundation/clock.ts';
import { backendRefusal } from '../../local-cloud/serving/faults.ts';
import { botIds } from '../../local-cloud/world/setup/startingIds.ts';
import { ChatTurnsMethods } from '../../proto/duzaziru/v1/chat_turns_pb.js';
import { TranscriptsMethods } from '../../proto/duzaziru/v1/transcripts_pb.js';
import type { TailPage } from '../../contracts/coordinator/tailPage.ts';
import { openTestCloud } from '../testing/testCloud.ts';
import { createServerTranscriptTail } from './serverTranscriptTail.ts';
import { openThreadCopy } from './testing/threadCopy.ts';

const { cloud, openRuntime } = await openTestCloud();

/** Retries a hundred times sooner, but waits for answers as long as ever: the machine may be busy. */
const eagerClock: Clock = {
  ...realClock,
  schedule: (delayMs, run, options) =>
    realClock.schedule(delayMs < 20_000 ? delayMs / 100 : delayMs, run, options),
};

async function open({ legacyEnabled = false } = {}) {
  const opened = await openRuntime({
    createTail: (surroundings) => createServerTranscriptTail(surroundings, { clock: eagerClock }),
  });
  const { app, executors, reports } = opened.host;
  executors.resolveServerTranscriptTail = () => ({
    enabled: true,
    legacyEnabled,
    baseUrl: cloud.addresses.backend,
    headers: { authorization: `Bearer ${app.tokens.accessToken}` },
  });
  await reports.until(({ kind }) => kind === 'roster-census');
  const chat = app.client('OrvoBotService', ChatTurnsMethods);
  const transcripts = app.client('OrvoBotService', TranscriptsMethods);
  let messages = 0;
  return {
    ...opened,
    say: (text: string, agentId = botIds.server) =>
      chat.sendOrvoBotUserMessage({ agentId, text, messageId: `${app.tokens.accessToken}${messages++}` }),
    async truth(agentId = botIds.server) {
      const { entries } = await transcripts.listOrvoBotTranscriptEntries({ agentId, limit: 500 });
      return entries.toReversed().map(({ body }) => JSON.parse(new TextDecoder().decode(body)));
    },
  };
}

test('whatever breaks, an open chat has each entry once, and is read again only after a clearing', async () => {
  const { page, say, truth, askAsHost, events } = await open();
  await say('Hello');
  const thread = await openThreadCopy(page, { id: botIds.server, limit: 60 });
  const isInStep = () =>
    vi.waitFor(async () => expect(await thread.entries()).toEqual((await truth()).slice(-60)), {
      interval: 20,
    });
  const { control } = cloud;
  const disturbances: [string, () => unknown][] = [
    ['the stream ends', control.endWatchStreams],
    ['rows come again', control.repeatWatchedRows],
    ['another team', () => askAsHost('noteTeamChanged')],
    ['the network was gone', () => askAsHost('noteNetworkReturn')],
    ['a change of an old entry', () => say('edit Other words')],
    ['an entry goes', () => say('remove')],
    [
      'the backend is away',
      async () => {
        await control.setFault({
          call: 'WatchOrvoBotTranscripts',
          times: 3,
          does: backendRefusal('unavailable'),
        });
        await control.endWatchStreams();
      },
    ],
  ];
  await events.until((event) => event.family === 'server-feed' && event.payload.isLive);
  for (const [name, disturb] of disturbances) {
    await say(`Before: ${name}`);
    await disturb();
    await say(`After: ${name}`);
    await isInStep();
  }
  expect(thread).toMatchObject({ reads: 1, doubled: [] });

  await say('clear');
  await say('A new beginning');
  await isInStep();
  expect(thread.doubled).toEqual([]);
});

test('with its gate on, the backend answers for the box, too, and is compared with the gateway', async () => {
  const { page, events, host, say, truth } = await open({ legacyEnabled: true });
  await events.until((event) => event.family === 'transcript-source' && event.payload.source === 'server');
  await say('Hello', botIds.box);
  await vi.waitFor(async () => expect((await truth(botIds.box)).at(-1)).toMatchObject({ streaming: false }));
  const { entries } = await page.call<TailPage>('openAgentTail', { id: botIds.box, limit: 60 });
  expect(entries).toEqual(await truth(botIds.box));
  const parity = await host.reports.until(({ kind }) => kind === 'transcript-store-parity');
  expect(parity).toMatchObject({ matched: entries.length, mismatched: 0, missing: 0, extra: 0 });
});
