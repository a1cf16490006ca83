import { create, toBinary } from '@bufbuild/protobuf';
import { Code, ConnectError } from '@connectrpc/connect';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { createRuntimeDouble } from '../../desktop-runtime/double/runtimeDouble.ts';
import { realClock } from '../../foundation/clock.ts';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import { callTools, VOICE_CALL_USER_MESSAGE_TOPIC } from '../../foundation/voice-call/callTools.ts';
import type { VoiceCallRecord } from '../../foundation/voice-call/callRecord.ts';
import { botIds } from '../../local-cloud/world/setup/startingIds.ts';
import { ErrorDetails_Error as Reason, ErrorDetailsSchema } from '../../proto/duzaziru/v1/shared_pb.js';
import { VoiceCallHarnessToolResponseSchema } from '../../proto/duzaziru/v1/voice_calls_pb.js';
import { type BackendBench, openBackendBench } from '../accounts/backend/testing/backendBench.ts';
import { conversationActions } from '../bot-services/server-bots/actions/conversationActions.ts';
import { createNudgeMainTool } from './call-tools/nudgeMain.ts';
import { createSearchConversationsTool } from './call-tools/searchConversations.ts';
import { callActions } from './callActions.ts';
import { createCallLines } from './callLines.ts';
import { localVoiceCallSessionPlan } from './instructions/sessionPlan.ts';
import { createHarnessRelay } from './harnessRelay.ts';
import { mintVoiceCallSecret, tryMintVoiceCallCredential } from './mintCredential.ts';
import { voiceCallUsageRefusalOf } from './usageRefusal.ts';

const agentId = botIds.server;
let bench: BackendBench;
beforeAll(async () => {
  bench = await openBackendBench();
  await bench.signIn('ada@example.test');
});
afterEach(() => bench.cloud.control.setHabits({ voice: {} }));
afterAll(() => bench.close());

const refusal = (error: Reason, additionalInfo: Record<string, string> = {}) =>
  new ConnectError('no', Code.ResourceExhausted, undefined, [
    { desc: ErrorDetailsSchema, value: { error, details: { additionalInfo } } },
  ]);
const weekly = { rateLimitReason: 'weekly_usage', usageLimitType: 'tamb_included' };

test.each([
  [refusal(Reason.RATE_LIMITED, { spendLimitHit: 'false' }), null],
  [refusal(Reason.RATE_LIMITED, { limitType: 'included_usage' }), { limit: 'other' }],
  [refusal(Reason.PRO_USER_USAGE_LIMIT), { limit: 'other' }],
  [refusal(Reason.RATE_LIMITED, { ...weekly, nextResetAt: 'soon' }), { limit: 'other' }],
  [
    refusal(Reason.RATE_LIMITED, { ...weekly, nextResetAt: '1970-01-01T00:00:01Z' }),
    { limit: 'weekly', nextResetMs: 1000 },
  ],
  [new ConnectError('no', Code.ResourceExhausted), null],
])('tells spent usage from other refusals: %s', (error, read) => {
  expect(voiceCallUsageRefusalOf(error)).toEqual(read);
});

test('a credential comes from the backend, or the reason why there is none', async () => {
  const mint = () => tryMintVoiceCallCredential(() => mintVoiceCallSecret(bench.access));
  const address = expect.stringMatching(/^ws:\/\/127\.0\.0\.1:\d+\//);
  expect(await mint()).toMatchObject({ ok: true, credential: { websocketUrl: address } });
  await bench.cloud.control.setHabits({ voice: { isUsageSpent: true } });
  expect(await mint()).toMatchObject({
    ok: false,
    fault: null,
    usageRefusal: { limit: 'weekly', nextResetMs: expect.any(Number) },
  });
  const offline = Object.assign(new Error('fetch failed'), { cause: { code: 'ECONNREFUSED' } });
  expect(await tryMintVoiceCallCredential(() => Promise.reject(offline))).toEqual({
    ok: false,
    offline: true,
    detail: 'fetch failed',
  });
});

function openLines() {
  const open: string[] = [];
  const clock = createManualClock();
  const { runtime } = createRuntimeDouble();
  const lines = createCallLines({
    gate: {
      lease(url) {
        open.push(url);
        return () => void open.splice(open.indexOf(url), 1);
      },
    },
    pages: { appWindowOf: () => null },
    clock,
    isBackendLocal: () => false,
  });
  const { page } = runtime.windows.open({ title: '', content: { width: 800, height: 600 }, page: {} });
  return { open, clock, lines, page };
}

test('a page reaches the speech service from the credential to the end of its call', async () => {
  const { open, clock, lines, page } = openLines();
  lines.open(page, 'ws://127.0.0.1:9/local');
  lines.open(page, 'https://speech.example');
  expect(open).toEqual([]);

  lines.open(page, 'wss://speech.example/a');
  lines.note(page, { callId: 'one', isLive: true });
  expect([open, lines.isCallLive()]).toEqual([['wss://speech.example/a'], true]);
  // The page dials for another call before the first has ended.
  lines.open(page, 'wss://speech.example/b');
  lines.note(page, { callId: 'one', isLive: false });
  expect([open, lines.isCallLive()]).toEqual([['wss://speech.example/b'], false]);
  lines.note(page, { callId: 'two', isLive: true });
  // A resumed call uses the newer address.
  lines.open(page, 'wss://speech.example/c');
  await clock.advance(10 * 60_000);
  expect(open).toEqual(['wss://speech.example/c']);
  await page.load('https://app.invalid/again');
  expect([open, lines.isCallLive()]).toEqual([[], false]);

  lines.open(page, 'wss://speech.example/d');
  await clock.advance(10 * 60_000);
  expect(open).toEqual([]);
  lines.open(page, 'wss://speech.example/e');
  lines.note(page, { callId: 'three', isLive: true });
  lines.endAll();
  expect([open, lines.isCallLive()]).toEqual([[], false]);
});

test('a server Bot takes on a task from its call, and the call’s record is kept once', async () => {
  const requests = callActions({ readTimeZone: () => ' Asia/Tokyo ' });
  const perform = (method: string, args: object) =>
    requests[method]!(args, { access: bench.access, signal: new AbortController().signal });
  const callId = 'call-1';
  const call = { agentId, callId };
  expect(await perform('nudgeVoiceCall', { ...call, request: 'Buy green tea' })).toEqual({
    relay: 'accepted',
  });
  expect(await perform('nudgeVoiceCall', { ...call, request: ' ' }).catch(String)).toContain('send_task');
  const [sent] = await bench.sent('VoiceCallHarnessTool');
  expect(sent).toMatchObject({ 'x-mivren-time-zone': 'Asia/Tokyo' });

  const record: VoiceCallRecord = {
    ...call,
    sessionId: '',
    startedAtMs: 1000,
    endedAtMs: 61_000,
    ending: 'hung-up',
    turns: [{ id: 't1', speaker: 'user', text: 'The parrot is called Otto', atMs: 2000 }],
    nudges: [],
    toolCalls: [],
  };
  await perform('recordVoiceCall', { agentId, record });
  await perform('recordVoiceCall', { agentId, record });
  const entries = await bench.cloud.control.entries({ email: 'ada@example.test', agentId });
  expect(entries.filter(({ kind }) => kind === 'voice-call')).toMatchObject([
    { call: { callId, durationMs: 60_000, ending: 'hung-up' } },
  ]);
  expect(await perform('getVoiceCall', { id: agentId, callId })).toEqual(record);
  expect(await perform('getVoiceCall', { id: agentId, callId: 'another' })).toBeNull();

  const search = { ...call, query: 'parrot', scope: 'calls' };
  expect(await perform('searchConversation', search)).toMatchObject({ hits: [{ id: 't1', writer: 'them' }] });
});

test('the user hangs up on a phone call that a server Bot has placed', async () => {
  const { sendPrompt, controlOutboundCall } = {
    ...conversationActions({ clock: realClock }),
    ...callActions({ readTimeZone: () => null }),
  };
  const of = { access: bench.access, signal: new AbortController().signal };
  await sendPrompt!({ agentId, clientNonce: 'phone', prompt: 'phone call' }, of);
  const callOf = async () => {
    const entries = await bench.cloud.control.entries({ email: 'ada@example.test', agentId });
    const message = entries.find(
      (entry) => (entry.message as { type?: string })?.type === 'phone-call',
    )?.message;
    return (message as { call?: { callId: string; status: string } } | undefined)?.call;
  };
  const call = await vi.waitUntil(callOf);
  const control = { agentId, outboundCallId: call!.callId, control: 'hang_up' };
  expect(await controlOutboundCall!(control, of)).toEqual({ accepted: true });
  expect(await callOf()).toMatchObject({ status: 'ended', outcome: 'no_answer' });
  expect(await controlOutboundCall!(control, of)).toEqual({ accepted: false });
});

const planned = { agentName: 'Juniper', loop: 'box', hasOverheard: true, tools: callTools } as const;

test('the model is told whom it speaks for and with', () => {
  const { instructions, greeting } = localVoiceCallSessionPlan({
    ...planned,
    userName: 'Ada  Lovelace',
    description: ' Knows plants.\r\nSpeaks slowly. ',
    language: 'de',
  });
  expect(instructions).toContain(
    '## This call\nYour name: Juniper\nTheir first name: Ada\nDescription:\n> Knows plants.\n> Speaks slowly.\nLanguage: German\nSpeed setting: not shown\nOverheard updates: on\nWork in flight: no',
  );
  // What the user writes in the chat comes under this name.
  expect(instructions).toContain(VOICE_CALL_USER_MESSAGE_TOPIC);
  expect(greeting.direction).toMatch(/Speaks slowly\..*Say it in German\.$/s);
  const bare = localVoiceCallSessionPlan({
    ...planned,
    userName: 'ada@example.test',
    description: ' ',
    language: 'auto',
  });
  expect(bare.instructions).not.toMatch(/Their first name|Description:|Language:/);
  expect(bare.greeting.direction).not.toContain('description');
});

test('the backend’s harness answers in the same form as the local one', async () => {
  const relay = createHarnessRelay({ access: bench.access, readTimeZone: () => ' ' });
  const own = localVoiceCallSessionPlan(planned);
  const plan = await relay.session({ agentId, agentName: 'Juniper', userName: null });
  expect(Object.keys(plan).sort()).toEqual(Object.keys(own).sort());
  expect(plan.tools.map(({ name, parameters }) => [name, parameters])).toEqual(
    own.tools.map(({ name, parameters }) => [name, JSON.parse(JSON.stringify(parameters))]),
  );
  const line = { theyJustTalked: true, newsOwed: false, receiptOwed: false, alreadySpokeThisTurn: false };
  expect(await relay.tool({ agentId, callId: 'c', name: 'dance', input: null, line })).toMatchObject({
    kind: 'unknown_tool',
  });
});

function relayAnswering(body: Uint8Array<ArrayBuffer>) {
  const fetch = async () => new Response(body, { headers: { 'content-type': 'application/proto' } });
  return createHarnessRelay({ access: { ...bench.access, fetch }, readTimeZone: () => null });
}

test('a call starts even if the backend doesn’t say how to open it', async () => {
  const nothing = relayAnswering(new Uint8Array());
  expect(await nothing.session({ agentId, agentName: 'Juniper' })).toMatchObject({
    tools: [],
    greeting: { direction: '' },
    receipt: { instructions: '' },
  });
});

test('a tool’s output reaches the model even without a status', async () => {
  const output = { kind: { case: 'stringValue', value: 'taken' } } as const;
  const answer = create(VoiceCallHarnessToolResponseSchema, { output });
  const relay = relayAnswering(toBinary(VoiceCallHarnessToolResponseSchema, answer));
  const line = { theyJustTalked: true, newsOwed: false, receiptOwed: false, alreadySpokeThisTurn: false };
  expect(await relay.tool({ agentId, callId: 'c', name: 'send_task', input: null, line })).toEqual({
    kind: 'unspecified',
    output: 'taken',
  });
});

test('the host’s own tools check what the model gives them, and what comes back', async () => {
  const context = { agentId, callId: 'c' };
  const asked = vi.fn(async () => ({ hits: [], more: false }));
  const search = createSearchConversationsTool(asked);
  expect(await search.serve({ query: 'tea', id: '', if_missing: 'say_so' }, context)).toEqual({
    kind: 'served',
    output: { hits: [], more: false },
  });
  expect(asked).toHaveBeenCalledExactlyOnceWith({ ...context, query: 'tea', scope: 'everything' });
  for (const [input, error] of [
    [{ query: ' ', if_missing: 'say_so' }, /needs a query/],
    [{ query: 'tea' }, /invalid arguments/],
  ] as const)
    expect(await search.serve(input, context)).toMatchObject({
      kind: 'invalid_input',
      output: { error: expect.stringMatching(error) },
    });

  const nudgeWith = (answer: () => Promise<never> | ReturnType<Parameters<typeof createNudgeMainTool>[0]>) =>
    createNudgeMainTool(answer).serve({ request: 'Buy tea' }, context);
  expect(await nudgeWith(async () => ({ relay: 'refused', refusal: 'agent-unavailable' }))).toMatchObject({
    output: { relay: 'refused', spoken: 'You cannot get to your own work right now.' },
  });
  expect(await nudgeWith(() => Promise.reject(new TypeError('gone')))).toMatchObject({
    kind: 'served',
    output: { relay: 'unreachable', errorClass: 'TypeError' },
  });
});
