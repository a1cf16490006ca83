import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { AccountMethods } from '../../proto/duzaziru/v1/account_pb.js';
import { type LocalCloud, startLocalCloud } from '../startLocalCloud.ts';
import { hastyClock, openTestApp, type SeenEvent, type TailReply, type TestApp } from '../testing/testApp.ts';
import { botIds } from '../world/setup/startingIds.ts';

let cloud: LocalCloud;
let app: TestApp;
beforeAll(async () => {
  cloud = await startLocalCloud({ clock: hastyClock });
  app = await openTestApp(cloud);
});
afterAll(() => cloud.stop());

const send = (prompt: string, clientNonce: string) =>
  app.command('sendPrompt', { agentId: botIds.box, prompt, clientNonce });
const tail = (args: { limit?: number; beforeSeq?: number | undefined } = {}) =>
  app.command<TailReply>('getAgentTranscriptTail', { id: botIds.box, limit: 50, ...args });
const isSettled =
  (clientNonce: string) =>
  ({ payload: { agent } }: SeenEvent) =>
    agent?.lastTurnSettlement?.clientNonce === clientNonce && !agent.isRunning;

test('a prompt comes back with its nonce, then word by word, in numbered events', async () => {
  const events = await app.openEvents();
  const roster = await events.until((event) => event.channel === 'agents');
  expect(await send('Good morning to you', 'n1')).toEqual({ accepted: true });
  const settled = await events.until(isSettled('n1'));
  events.close();

  const changes = events.seen.filter((event) => event.channel === 'transcript').map((event) => event.payload);
  const [prompt, ...answers] = changes.map((change) => change.entry);
  expect(prompt).toMatchObject({ role: 'user', content: 'Good morning to you', clientNonce: 'n1' });
  const whole = 'Good morning to you';
  expect(answers.map((entry) => entry?.message?.content)).toEqual([
    '',
    'Good',
    'Good morning',
    'Good morning to',
    whole,
    whole,
  ]);
  expect(answers.map((entry) => entry?.streaming)).toEqual([true, true, true, true, true, false]);
  const numbers = changes.map((change) => change.ordered.sequence);
  expect(numbers).toEqual(numbers.map((_, at) => (numbers[0] ?? 0) + at));
  expect((await tail()).ordered).toEqual(changes.at(-1)?.ordered);

  expect(settled.payload.ordered.sequence).toBe(roster.payload.ordered.sequence + 2);
  expect(settled.payload.agent).toMatchObject({
    lastMessageId: answers.at(-1)?.id,
    hasUnread: true,
    lastTurnSettlement: { outcome: 'completed' },
  });
});

test('a prompt that is already waiting passes over a question that the Bot asks before it', async () => {
  const events = await app.openEvents();
  await send('stream', 'w1');
  await send('ask', 'w2');
  await send('Never mind', 'w3');
  const { payload } = await events.until(isSettled('w3'));
  events.close();
  expect(payload.agent?.awaitingUserResponse).toBeNull();
});

test('a repeated send starts no second turn, and its nonce can’t be used for another text', async () => {
  const events = await app.openEvents();
  await send('Once', 'n2');
  await events.until(isSettled('n2'));
  events.close();
  const before = await tail();
  expect(await send('Once', 'n2')).toEqual({ accepted: true });
  expect(await tail()).toEqual(before);
  await expect(send('Twice', 'n2')).rejects.toThrow('"send/nonce-digest-mismatch');
  expect(
    await app.command('promptAcceptanceStatus', { agentId: botIds.box, clientNonce: 'n2' }),
  ).toMatchObject({
    outcome: 'found',
    record: { status: 'accepted', echoEntryId: before.entries.at(-2)?.id },
  });
});

test('a question holds its turn until it is answered or passed over, and a turn can be interrupted', async () => {
  const events = await app.openEvents();
  const awaited = async () =>
    (await events.until(({ payload }) => payload.agent?.awaitingUserResponse)).payload.agent;

  await send('ask', 'q1');
  expect((await awaited())?.awaitingUserResponse).toMatchObject({ reason: 'Which day?' });
  const answer = { agentId: botIds.box, entryId: (await tail()).entries.at(-1)?.id, value: 'tue' };
  await app.command('respondToWidget', answer);
  await app.command('respondToWidget', answer);
  await events.until(isSettled('q1'));
  expect((await tail()).entries.slice(-3)).toMatchObject([
    { id: answer.entryId, respondedValue: 'tue', respondedValueEchoed: true },
    { role: 'user', content: 'Tuesday' },
    { message: { content: 'You chose Tuesday.' } },
  ]);

  await send('approve', 'q2');
  await awaited();
  const card = (await tail()).entries.at(-1);
  await send('Never mind', 'q3');
  await events.until(isSettled('q3'));
  const passedOver = (await tail()).entries.find((entry) => entry.id === card?.id);
  expect(passedOver?.message?.approval?.status).toBe('expired');
  const { requestId } = card?.message?.approval ?? {};
  const late = { agentId: botIds.box, entryId: card?.id, requestId, resolution: 'approved' };
  await expect(app.command('resolveAutoReviewApproval', late)).rejects.toThrow('"auto-review/stale');

  await send('slow', 'q4');
  await events.until(({ payload: { entry } }) => entry?.streaming && entry.message?.content);
  await app.command('interruptAgentRun', { id: botIds.box });
  const interrupted = await events.until(isSettled('q4'));
  expect(interrupted.payload.agent?.lastTurnSettlement?.outcome).toBe('interrupted');
  expect((await tail()).entries.at(-1)?.streaming).toBe(false);
  events.close();
});

const said = (content: unknown) => ({ kind: 'send-message', message: { type: 'text', content } });
const asked = (content: string) => ({ role: 'user', content });
test.each([
  ['later See you', [asked('later See you'), said('See you')]],
  ['edit Better', [asked('Hi'), said('Better'), asked('edit Better')]],
  ['remove', [asked('Hi'), asked('remove')]],
  ['unknown', [{ kind: 'hologram' }, { kind: 'send-message', message: { type: 'hologram' } }]],
  ['long', [asked('long'), said(expect.stringMatching(/^# A day.*```mermaid.*city\.$/s))]],
  ['fail', [asked('fail')]],
])('the thread ends with what the script "%s" writes', async (prompt, ending) => {
  const events = await app.openEvents();
  await send('Hi', `before ${prompt}`);
  await send(prompt, prompt);
  await events.until(isSettled(prompt));
  events.close();
  expect((await tail()).entries.slice(-ending.length)).toMatchObject(ending);
});

test('older pages join without a gap, and a cleared thread begins a new epoch', async () => {
  const events = await app.openEvents();
  await send('history', 'h1');
  await events.until(isSettled('h1'));
  const newest = await tail({ limit: 300 });
  const older = await tail({ limit: 300, beforeSeq: newest.nextBeforeSeq });
  const contents = [...older.entries, ...newest.entries].map(
    (entry) => entry.content ?? entry.message?.content,
  );
  expect(contents).toHaveLength(500);
  expect(contents.slice(199, 201)).toEqual(['Answer 100', 'Question 101']);
  expect(newest.precedingTimestampMs).toBe(older.entries.at(-1)?.timestampMs);
  expect(older).not.toHaveProperty('nextBeforeSeq');

  await send('clear', 'h2');
  const cleared = await events.until((event) => event.payload.type === 'cleared');
  const snapshot = await events.until((event) => event.payload.type === 'snapshot');
  events.close();
  expect(cleared.payload.ordered.epoch).toBe(newest.ordered.epoch);
  expect(snapshot.payload.ordered.epoch).not.toBe(newest.ordered.epoch);
  expect(await tail()).toEqual({ entries: [], ordered: snapshot.payload.ordered });
});

test('conversation, sign-in and addresses outlive the process', async () => {
  const stateFolder = await mkdtemp(join(tmpdir(), 'local-cloud-'));
  const first = await startLocalCloud({ stateFolder, clock: hastyClock });
  const { client, command } = await openTestApp(first);
  await command('sendPrompt', { agentId: botIds.box, prompt: 'draft', clientNonce: 'r1' });
  // The system gives a port to nobody else while a connection to it is still closing. Only the website has had none
  // yet.
  await fetch(first.addresses.website);
  await first.stop();

  const second = await startLocalCloud({ stateFolder, clock: hastyClock });
  expect({ ...second.addresses, control: '' }).toEqual({ ...first.addresses, control: '' });
  expect(await client('DashboardService', AccountMethods).getMe({})).toMatchObject({ firstName: 'Ada' });
  const tail = () => command<TailReply>('getAgentTranscriptTail', { id: botIds.box, limit: 9 });
  const { entries } = await tail();
  expect(entries[0]).toMatchObject({ content: 'draft', clientNonce: 'r1' });
  const [bot] = await command<object[]>('listAgents');
  expect(bot).toMatchObject({
    isRunning: false,
    awaitingUserResponse: { reason: expect.any(String) },
    lastTurnSettlement: { outcome: 'interrupted' },
  });
  await command('discardDraft', { agentId: botIds.box, entryId: entries[1]?.id });
  expect(JSON.stringify((await tail()).entries.at(-1))).toContain('restarted');
  await second.stop();
  await rm(stateFolder, { recursive: true });
});
