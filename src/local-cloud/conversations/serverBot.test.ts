import { afterAll, beforeAll, expect, test } from 'vitest';
import { AgentStateMethods } from '../../proto/duzaziru/v1/agent_state_pb.js';
import { ChatTurnsMethods, OrvoBotUserMessageDelivery } from '../../proto/duzaziru/v1/chat_turns_pb.js';
import {
  type OrvoBotTranscriptWatchFrame,
  OrvoBotTurnFailureCode,
  TranscriptsMethods,
} from '../../proto/duzaziru/v1/transcripts_pb.js';
import { type LocalCloud, startLocalCloud } from '../startLocalCloud.ts';
import { hastyClock, openTestApp } from '../testing/testApp.ts';
import { botIds } from '../world/setup/startingIds.ts';

let cloud: LocalCloud;
beforeAll(async () => {
  cloud = await startLocalCloud({ clock: hastyClock });
});
afterAll(() => cloud.stop());

type Client = Awaited<ReturnType<typeof openTestApp>>['client'];
type Frame = OrvoBotTranscriptWatchFrame['frame'];
const decode = (body?: Uint8Array) => JSON.parse(new TextDecoder().decode(body));

/** Resolves once the cloud has registered the watcher, as some frames are sent only once, to current watchers. */
async function watch(client: Client, cursor: { afterUpdatedSeq?: bigint; generation?: number } = {}) {
  const closing = new AbortController();
  const stream = client('OrvoBotService', TranscriptsMethods).watchOrvoBotTranscripts(
    { cursors: [{ agentId: botIds.server, ...cursor }], includeUnlistedAgents: true },
    { signal: closing.signal },
  );
  const iterator = stream[Symbol.asyncIterator]();
  expect((await iterator.next()).value?.frame.case).toBe('connected');
  return {
    close: () => closing.abort(),
    async until(fits: (frame: Frame) => boolean) {
      const seen = [];
      for (;;) {
        const { value, done } = await iterator.next();
        if (done) throw new Error('The watch stream ended.');
        seen.push(value.frame);
        if (fits(value.frame)) return seen;
      }
    },
  };
}

const isSettled = (nonce: string) => (frame: Frame) =>
  frame.case === 'agentState' &&
  frame.value.live.some(({ lastTurnSettlement }) => lastTurnSettlement?.clientNonce === nonce);

test.each(['1.1', '2'] as const)(
  'over HTTP/%s, a server Bot answers on the watch stream',
  async (httpVersion) => {
    const { client } = await openTestApp(cloud, { httpVersion });
    const stream = await watch(client);
    await stream.until((frame) => frame.case === 'heartbeat');

    const chat = client('OrvoBotService', ChatTurnsMethods);
    const prompt = { agentId: botIds.server, text: 'Hello there', messageId: `hello ${httpVersion}` };
    const sent = await chat.sendOrvoBotUserMessage(prompt);
    expect(sent.delivery).toBe(OrvoBotUserMessageDelivery.ACCEPTED_TEMPORAL);
    const frames = await stream.until(isSettled(prompt.messageId));
    expect((await chat.sendOrvoBotUserMessage(prompt)).delivery).toBe(OrvoBotUserMessageDelivery.DUPLICATE);

    const rows = frames.flatMap((frame) => (frame.case === 'rows' ? frame.value.entries : []));
    expect(decode(rows[0]?.body)).toMatchObject({ role: 'user', clientNonce: prompt.messageId });
    expect(decode(rows.at(-1)?.body)).toMatchObject({
      streaming: false,
      message: { content: 'Hello there' },
    });
    const states = frames.flatMap((frame) => (frame.case === 'agentState' ? [frame.value] : []));
    expect(states.map((state) => state.live[0]?.isRunning)).toEqual([true, false]);
    expect(states.at(-1)?.client[0]).toMatchObject({ unreadCount: 1, lastMessageId: rows.at(-1)?.entryId });

    const read = await client('OrvoBotService', AgentStateMethods).setOrvoBotAgentClientState({
      agentId: botIds.server,
      markRead: true,
    });
    expect(read.state?.unreadCount).toBe(0);
    expect(read.state?.lastViewedAtMs).toBeGreaterThanOrEqual(read.state?.lastActivityAtMs ?? 0n);
    stream.close();
  },
);

test('a reopened stream replays only what its cursor hasn’t seen, or everything after a clearing', async () => {
  const { client } = await openTestApp(cloud);
  const chat = client('OrvoBotService', ChatTurnsMethods);
  const say = (text: string) =>
    chat.sendOrvoBotUserMessage({ agentId: botIds.server, text, messageId: `replay ${text}` });
  const first = await watch(client);
  await say('One');
  await first.until(isSettled('replay One'));
  const transcripts = client('OrvoBotService', TranscriptsMethods);
  const { entries, generation } = await transcripts.listOrvoBotTranscriptEntries({
    agentId: botIds.server,
    limit: 2,
  });
  await say('Two');
  await first.until(isSettled('replay Two'));
  first.close();

  const replayed = async (cursor: Parameters<typeof watch>[1]) => {
    const stream = await watch(client, cursor);
    const frames = await stream.until((frame) => frame.case === 'heartbeat');
    stream.close();
    return frames.flatMap((frame) => {
      if (frame.case === 'cleared' || frame.case === 'cursorTooOld') return [frame.case];
      return frame.case === 'rows' ? frame.value.entries.map((row) => decode(row.body).kind) : [];
    });
  };
  const cursor = { generation, afterUpdatedSeq: entries[0]?.updatedSeq ?? 0n };
  expect(await replayed(cursor)).toEqual(['message', 'send-message']);
  expect(await replayed({ generation, afterUpdatedSeq: 1_000_000n })).toEqual(['cursorTooOld']);

  await chat.startFreshOrvoBotConversation({ agentId: botIds.server });
  expect(await replayed(cursor)).toEqual(['cleared']);
});

test('a failed turn names its reason', async () => {
  const { client } = await openTestApp(cloud);
  const stream = await watch(client);
  const chat = client('OrvoBotService', ChatTurnsMethods);
  await chat.sendOrvoBotUserMessage({ agentId: botIds.server, text: 'fail usage_limit', messageId: 'f1' });
  const [failed] = (await stream.until((frame) => frame.case === 'turnFailed')).slice(-1);
  expect(failed?.value).toMatchObject({ agentId: botIds.server, code: OrvoBotTurnFailureCode.USAGE_LIMIT });
  const [settled] = (await stream.until(isSettled('f1'))).slice(-1);
  expect(settled?.value).toMatchObject({ live: [{ lastTurnSettlement: { outcome: 'failed' } }] });
  stream.close();
});

test.each([
  ['resources', 'Sent a card', 'text'],
  ['pictures 3', 'Sent 3 images', 'attachments'],
])('the last message after “%s” shows in the Bot’s sidebar row', async (text, lastMessagePreview, kind) => {
  const { client } = await openTestApp(cloud);
  const stream = await watch(client);
  const chat = client('OrvoBotService', ChatTurnsMethods);
  await chat.sendOrvoBotUserMessage({ agentId: botIds.server, text, messageId: text });
  const [settled] = (await stream.until(isSettled(text))).slice(-1);
  const lastEntryPreview = { preview: { case: kind } };
  expect(settled?.value).toMatchObject({ client: [{ lastMessagePreview, lastEntryPreview }] });
  stream.close();
});

test('a watch stream repeats its rows and ends when told to', async () => {
  const { client } = await openTestApp(cloud);
  await client('OrvoBotService', ChatTurnsMethods).sendOrvoBotUserMessage({
    agentId: botIds.server,
    text: 'Again',
    messageId: 'w1',
  });
  const stream = await watch(client);
  await stream.until(isSettled('w1'));
  await cloud.control.repeatWatchedRows();
  const [repeated] = (await stream.until((frame) => frame.case === 'rows')).slice(-1);
  expect(repeated?.value).toMatchObject({ replay: true });
  const [asked] = (await cloud.control.calls({ call: 'WatchOrvoBotTranscripts' })).slice(-1);
  expect(asked?.body).toMatchObject({ cursors: [{ agentId: botIds.server }] });
  await cloud.control.endWatchStreams();
  await expect(stream.until(() => false)).rejects.toThrow('The watch stream ended.');
});
