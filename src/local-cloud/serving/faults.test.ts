import { randomUUID } from 'node:crypto';
import { Code, ConnectError } from '@connectrpc/connect';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import { authPaths, backendHeaders, failureHints } from '../../contracts/host/backendWire.ts';
import { AccountMethods } from '../../proto/duzaziru/v1/account_pb.js';
import { TambBoxRunState } from '../../proto/duzaziru/v1/box_pb.js';
import { ChatTurnsMethods } from '../../proto/duzaziru/v1/chat_turns_pb.js';
import { TranscriptsMethods } from '../../proto/duzaziru/v1/transcripts_pb.js';
import { type LocalCloud, startLocalCloud } from '../startLocalCloud.ts';
import { connectControl } from '../testing/connectControl.ts';
import {
  hastyClock,
  openTestApp,
  postJson,
  type SeenEvent,
  type TailReply,
  type TestApp,
} from '../testing/testApp.ts';
import { botIds } from '../world/setup/startingIds.ts';
import { backendRefusal, type CallFault } from './faults.ts';

let cloud: LocalCloud;
let app: TestApp;
beforeEach(async () => {
  cloud = await startLocalCloud({ clock: hastyClock });
  app = await openTestApp(cloud);
});
afterEach(() => cloud.stop());

const send = (clientNonce: string, prompt = 'Grüße') =>
  app.command('sendPrompt', { agentId: botIds.box, prompt, clientNonce });
const isSettled = (event: SeenEvent) => event.payload.agent?.isRunning === false;

const codeOf = (call: Promise<unknown>) =>
  call.then(
    () => 'ok',
    (error) => Code[ConnectError.from(error).code],
  );
const postAuth = async (path: string, body: object = {}) => {
  const headers = { authorization: `Bearer ${app.tokens.accessToken}` };
  return (await postJson(`${cloud.addresses.backend}${path}`, body, headers)).status;
};
const getMe = () => codeOf(app.client('DashboardService', AccountMethods).getMe({}));
const watch = async () => {
  const watching = app.client('OrvoBotService', TranscriptsMethods).watchOrvoBotTranscripts({});
  for await (const _ of watching) return;
};
const post = () => app.post('sendPrompt', { agentId: botIds.box, prompt: 'Hi', clientNonce: 'n1' });
const tooLong = { error: 'Too long.', failureCode: 'send/message-too-long' };
const answer = (status: number) => ({ kind: 'answer', status }) as const;

test.each<[string, CallFault['does'], () => Promise<unknown>, unknown, unknown]>([
  ['GetMe', backendRefusal('unauthenticated'), getMe, 'Unauthenticated', 'ok'],
  ['EnsureTambBox', backendRefusal('unavailable'), () => codeOf(app.ensureBox()), 'Unavailable', 'ok'],
  [
    'WatchOrvoBotTranscripts',
    backendRefusal('failed_precondition'),
    () => codeOf(watch()),
    'FailedPrecondition',
    'ok',
  ],
  ['sendPrompt', answer(503), async () => (await post()).status, 503, 200],
  [
    'sendPrompt',
    { ...answer(400), body: tooLong },
    async () => (await post()).json(),
    tooLong,
    { accepted: true },
  ],
  [authPaths.poll, answer(502), () => postAuth(authPaths.poll), 502, 404],
  [authPaths.refresh, answer(401), () => postAuth(authPaths.refresh, app.tokens), 401, 200],
  [authPaths.refresh, answer(503), () => postAuth(authPaths.refresh, app.tokens), 503, 200],
  [authPaths.logout, answer(503), () => postAuth(authPaths.logout), 503, 200],
])('%s is refused as often as the fault says, and then served', async (name, does, call, refused, served) => {
  await cloud.control.setFault({ call: name, times: 2, does });
  expect([await call(), await call(), await call()]).toEqual([refused, refused, served]);
});

test.each(failureHints)('the box is refused with the hint %s until the fault is cleared', async (hint) => {
  const does = backendRefusal('permission_denied', { hint, retryAfterSeconds: 30 });
  await cloud.control.setFault({ call: 'EnsureTambBox', does });
  const { metadata } = await app.ensureBox().then(() => new ConnectError('served'), ConnectError.from);
  expect(metadata.get(backendHeaders.failureHint)).toBe(hint);
  expect(metadata.get(backendHeaders.retryAfter)).toBe('30');
  await cloud.control.clearFaults();
  await app.ensureBox();
});

test('a prompt whose reply is lost has still been accepted', async () => {
  const events = await app.openEvents();
  await cloud.control.setFault({ call: 'sendPrompt', times: 1, does: { kind: 'lose-reply' } });
  await expect(send('n1')).rejects.toThrow('fetch failed');
  await events.until(isSettled);
  expect(await send('n1')).toEqual({ accepted: true });
  await cloud.control.setHabits({ echoesAfterReply: true });
  await send('n2');
  await events.until(isSettled);
  const { entries } = await app.command<TailReply>('openAgentTail', { id: botIds.box, limit: 9 });
  expect(entries.map((entry) => entry.clientNonce)).toEqual(['n1', undefined, 'n2', undefined]);
  events.close();
});

test('a wait fault delays only the call that it names', async () => {
  const clock = createManualClock();
  const patientCloud = await startLocalCloud({ clock });
  const patientApp = await openTestApp(patientCloud);
  await patientCloud.control.setFault({ call: 'listAgents', does: { kind: 'wait', ms: 7777 } });
  const answered = vi.fn();
  const listing = patientApp.command('listAgents').then(answered);
  await vi.waitFor(() => expect(clock.pendingMs()).toContain(7777));
  await patientApp.command('countAgents');
  expect(answered).not.toHaveBeenCalled();
  await clock.advance(7777);
  await listing;
  await patientCloud.stop();
});

test('a sleeping box refuses every call until it has been woken and has started', async () => {
  await cloud.control.sleepBox();
  expect((await app.post('listAgents')).status).toBe(417);
  await app.ensureBox({ supportsAsleepBox: true });
  expect((await app.post('listAgents')).status).toBe(417);
  expect(await app.ensureBox({ wake: true })).toMatchObject({ runState: TambBoxRunState.STARTING });
  await vi.waitFor(async () => expect((await app.post('listAgents')).status).toBe(200));
});

test('events can be cut, damaged, repeated or lost one at a time', async () => {
  const events = await app.openEvents();
  const met = async (disturbance: Parameters<typeof cloud.control.disturbNextEvent>[0]['disturbance']) => {
    await cloud.control.disturbNextEvent({ disturbance });
    const from = events.seen.length;
    await send(randomUUID());
    await events.until(isSettled);
    return events.seen
      .slice(from)
      .flatMap((event) =>
        event.payload.ordered.replicaKey === 'agents' ? [] : event.payload.ordered.sequence,
      );
  };
  const inRow = (numbers: number[]) => numbers.every((number, at) => number === (numbers[0] ?? 0) + at);

  // The network may join the pieces again, so each cut is repeated until it shows.
  const text = (chunk: Uint8Array) => new TextDecoder().decode(chunk);
  do expect(inRow(await met('split-separator'))).toBe(true);
  while (!events.chunks.some((chunk) => text(chunk).endsWith('}\n')));
  do expect(inRow(await met('split-character'))).toBe(true);
  while (!events.chunks.some((chunk) => text(chunk).endsWith('\uFFFD')));
  expect(inRow(await met('after-malformed'))).toBe(true);
  expect(events.malformed).toHaveLength(1);
  const [one, two, three] = await met('repeated');
  expect([two, three]).toEqual([one, (one ?? 0) + 1]);
  const last = events.seen.findLast((event) => event.channel === 'transcript')?.payload.ordered.sequence ?? 0;
  expect((await met('lost'))[0]).toBe(last + 2);
  events.close();
});

test('event streams end, fall silent, and begin anew in another epoch', async () => {
  const rosterEpoch = async () => {
    const events = await app.openEvents();
    const { payload } = await events.until((event) => event.channel === 'agents');
    return { events, epoch: payload.ordered.epoch };
  };
  const first = await rosterEpoch();
  await cloud.control.cutEventStreams({ kind: 'drop' });
  await first.events.toEnd();

  const silent = await rosterEpoch();
  expect(silent.epoch).toBe(first.epoch);
  await cloud.control.cutEventStreams({ kind: 'silence' });
  const heard = silent.events.chunks.length;
  const listening = await rosterEpoch();
  await send('n1');
  await listening.events.until(isSettled);
  await cloud.control.cutEventStreams({ kind: 'restart' });
  await silent.events.toEnd();
  expect(silent.events.chunks).toHaveLength(heard);
  expect((await rosterEpoch()).epoch).not.toBe(first.epoch);
});

test('another process reads the record, which holds no secret', async () => {
  const control = connectControl(cloud.addresses.control);
  const waiting = control.waitForCalls({ call: 'sendPrompt', count: 1 });
  await send('n1', 'Hello');
  expect(await waiting).toMatchObject([{ server: 'gateway', body: { prompt: 'Hello', clientNonce: 'n1' } }]);
  await app.post('paintTheHouse');
  expect(await control.calls({ call: 'paintTheHouse' })).toMatchObject([{ isUnserved: true }]);
  await control.setFault({ call: 'SendOrvoBotUserMessage', does: backendRefusal('unavailable') });
  const prompt = { agentId: botIds.server, text: 'Hello', messageId: 'n2' };
  const sending = app.client('OrvoBotService', ChatTurnsMethods).sendOrvoBotUserMessage(prompt);
  await expect(sending).rejects.toThrow('unavailable');
  expect(await control.calls({ call: 'SendOrvoBotUserMessage' })).toMatchObject([{ body: prompt }]);

  const record = JSON.stringify(await control.calls());
  expect(record).toContain('EnsureTambBox');
  for (const secret of Object.values(app.tokens)) expect(record).not.toContain(secret);
  await expect(control.approveLogin({ url: 'http://nowhere.test/' })).rejects.toThrow('uuid and a challenge');
  expect((await fetch(new URL('/guessed/calls', cloud.addresses.control))).status).toBe(404);
});
