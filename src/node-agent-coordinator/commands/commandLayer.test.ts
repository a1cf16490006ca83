import { afterAll, afterEach, beforeAll, expect, onTestFinished, test } from 'vitest';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import { type LocalCloud, startLocalCloud } from '../../local-cloud/startLocalCloud.ts';
import { hastyClock } from '../../local-cloud/testing/testApp.ts';
import { botIds } from '../../local-cloud/world/setup/startingIds.ts';
import type { ServerReadReply } from '../../contracts/coordinator/serverReadReply.ts';
import { openTestRuntime, type TestRuntime } from '../testing/testRuntime.ts';
import { createSenderMachineIdCell } from './senderMachineId.ts';

let cloud: LocalCloud;
let opened: TestRuntime;
beforeAll(async () => {
  cloud = await startLocalCloud({ clock: hastyClock });
  opened = await openTestRuntime(cloud);
  await opened.host.reports.until(({ kind }) => kind === 'roster-census');
});
afterEach(() => cloud.control.clearFaults());
afterAll(async () => {
  opened.runtime.dispose();
  await cloud.stop();
});

const lastBody = async (call: string) => (await cloud.control.calls({ call })).at(-1)?.body;

test('a prompt carries this computer’s id and abilities, and where its text came from', async () => {
  const prompt = {
    agentId: botIds.box,
    prompt: 'Set this up',
    clientNonce: 'provenance',
    automationWriteProvenance: 'untrusted',
    initiator: 'template_import',
    sendPage: 'tasks',
  };
  await opened.call('sendPrompt', { ...prompt, replyQuote: 'of nothing', source: 'unheard of' });
  expect(await lastBody('sendPrompt')).toEqual({
    ...prompt,
    machineId: 'machine-1',
    rendersMcpElicitationForms: true,
    renderedCardKinds: expect.arrayContaining(['weather']),
  });
  await opened.call('sendPrompt', {
    ...prompt,
    clientNonce: 'own',
    machineId: 'mine',
    renderedCardKinds: [],
  });
  expect(await lastBody('sendPrompt')).toMatchObject({ machineId: 'mine', renderedCardKinds: [] });
});

const refused: [method: string, args: unknown, message: string][] = [
  ['sendPrompt', { agentId: botIds.box, prompt: 'x', clientNonce: '' }, 'sendPrompt: args: must be prompt'],
  ['sendPrompt', { agentId: '../x', prompt: 'x', clientNonce: 'n' }, 'sendPrompt: args: must be prompt'],
  ['openAgentTail', { id: botIds.box }, 'openAgentTail: args.limit: must be number'],
  ['getAgentTasks', botIds.box, 'getAgentTasks: args: must be object'],
  ['setGatewayPaused', { paused: true }, 'no coordinator method named setGatewayPaused'],
  ['toString', {}, 'no coordinator method named toString'],
  ['setMainAgent', { agentId: botIds.box }, 'The server does not support choosing a main bot'],
];
test.each(refused)('%s with %j is refused, and nothing goes out', async (method, args, message) => {
  const before = await cloud.control.calls();
  await expect(opened.call(method, args)).rejects.toThrow(message);
  expect(await cloud.control.calls()).toHaveLength(before.length);
});

test('commands that no gateway supports get a fixed answer', async () => {
  const entry = { agentId: botIds.box, entryId: 'e1', cardIndex: 0 };
  expect(await opened.call('getPlaceDetails', { ...entry, placeId: 'p' })).toEqual({ status: 'unavailable' });
  expect(await opened.call('getMainAgent', {})).toEqual({ agentId: null });
});

test.each([
  ['sendDraft', { draft: { type: 'slack-draft', draft: { target: '#all', body: 'Hi' } } }],
  ['resolveVirtualCardApproval', { requestId: 'r', resolution: 'approved' }],
])('a second %s of a card waits for the outcome of the first', async (call, answer) => {
  await cloud.control.setFault({ call, times: 1, does: { kind: 'hold-reply' } });
  const send = () => opened.call(call, { agentId: botIds.box, entryId: 'twice', ...answer });
  const sent = Promise.allSettled([send(), send()]);
  await cloud.control.waitForCalls({ call, count: 1 });
  await opened.call('countAgents');
  expect(await cloud.control.calls({ call })).toHaveLength(1);
  await cloud.control.clearFaults();
  await sent;
  expect(await cloud.control.calls({ call })).toHaveLength(2);
});

test('a payment that the gateway refused never reads as approved', async () => {
  const approval = { agentId: botIds.box, entryId: 'e1', requestId: 'r1', resolution: 'approved' };
  const answerWith = (body: object) =>
    cloud.control.setFault({
      call: 'resolveVirtualCardApproval',
      times: 1,
      does: { kind: 'answer', status: 200, body },
    });
  const refusal = { status: 'failed', message: 'The card was declined.' };
  await answerWith(refusal);
  expect(await opened.call('resolveVirtualCardApproval', approval)).toEqual(refusal);
  await answerWith({});
  expect(await opened.call('resolveVirtualCardApproval', approval)).toEqual({ status: 'approved' });
});

test('commands for the backend’s Bots go through the host, and to the box only if the backend doesn’t know them', async () => {
  const asked: unknown[] = [];
  const answers: Record<string, ServerReadReply> = {
    sendPrompt: { status: 'ok', value: { accepted: true } },
    interruptAgentRun: {
      status: 'refused',
      message: 'Not running.',
      failureCode: 'run/none',
      retryAfterMs: 5,
    },
    getAgentTasks: { status: 'unavailable', kind: 'timeout', message: 'too slow' },
  };
  opened.host.executors.performServerAgentAction = ({ method, args }) => {
    asked.push([method, args]);
    return answers[method] ?? { status: 'unimplemented', scope: 'agent' };
  };
  const before = (await cloud.control.calls({ call: 'sendPrompt' })).length;
  const prompt = { agentId: botIds.server, prompt: 'Hi', clientNonce: 's1' };
  expect(await opened.call('sendPrompt', prompt)).toEqual({ accepted: true });
  expect(asked).toEqual([['sendPrompt', expect.objectContaining({ ...prompt, machineId: 'machine-1' })]]);
  expect(await cloud.control.calls({ call: 'sendPrompt' })).toHaveLength(before);

  await expect(opened.call('interruptAgentRun', { id: botIds.server })).rejects.toMatchObject({
    message: 'Not running.',
    failureCode: 'run/none',
    retryAfterMs: 5,
  });
  await expect(opened.call('getAgentTasks', { agentId: botIds.server })).rejects.toMatchObject({
    message: 'server getAgentTasks unreachable (timeout): too slow',
    transportKind: 'timeout',
  });
  await opened.call('setAgentUnread', { id: botIds.server, isUnread: true });
  expect(await lastBody('setAgentUnread')).toEqual({ id: botIds.server, isUnread: true });
});

const notOffered: ServerReadReply = { status: 'unimplemented', scope: 'server' };
test.each<[method: string, args: object, hears: 'host' | 'box' | 'host, then box']>([
  ['startFreshConversation', { id: botIds.server }, 'host'],
  ['getAgentTodos', { agentId: botIds.server }, 'host'],
  ['setAgentUnread', { id: botIds.server, isUnread: true }, 'host, then box'],
  ['getAgentWorkflows', { id: botIds.server }, 'box'],
  ['startFreshConversation', { id: botIds.box }, 'box'],
  ['listBotTemplates', {}, 'host'],
])('%s with %j, which the backend lacks, is heard by the %s', async (method, args, hears) => {
  const heard: string[] = [];
  opened.host.executors.performServerAgentAction = (request) => {
    heard.push('host');
    expect(request.method).toBe(method);
    return notOffered;
  };
  const before = (await cloud.control.calls({ call: method })).length;
  const calling = opened.call(method, args);
  if (hears === 'host') await expect(calling).rejects.toThrow(`The server does not support ${method}`);
  else await calling;
  if ((await cloud.control.calls({ call: method })).length > before) heard.push('box');
  expect(heard.join(', then ')).toBe(hears);
});

test('a prompt that comes before the first roster waits to learn whose Bot it is for', async () => {
  for (const call of ['/v1/events', 'listAgents'])
    await cloud.control.setFault({ call, does: { kind: 'wait', ms: 20_000 } });
  const restarted = await openTestRuntime(cloud);
  onTestFinished(() => restarted.runtime.dispose());
  restarted.host.executors.performServerAgentAction = () => ({ status: 'ok', value: { accepted: true } });
  const prompt = { agentId: botIds.server, prompt: 'Hi', clientNonce: 'early' };
  expect(await restarted.call('sendPrompt', prompt)).toEqual({ accepted: true });
});

test('a backend that doesn’t list its Bots doesn’t delay prompts for the box', async () => {
  for (const call of ['/v1/events', 'listAgents'])
    await cloud.control.setFault({ call, does: { kind: 'wait', ms: 20_000 } });
  const restarted = await openTestRuntime(cloud);
  onTestFinished(() => restarted.runtime.dispose());
  restarted.host.executors.serverRead = () => new Promise(() => {});
  await restarted.call('sendPrompt', { agentId: botIds.box, prompt: 'Hi', clientNonce: 'unheld' });
  expect(await lastBody('sendPrompt')).toMatchObject({ clientNonce: 'unheld' });
});

test('the first prompts wait for the machine id together, later ones never', async () => {
  const clock = createManualClock();
  const lines: string[] = [];
  const cell = createSenderMachineIdCell({ clock, log: (line) => lines.push(line) });
  const first = Promise.all([cell.read(), cell.read()]);
  cell.accept('  ');
  await clock.advance(2_000);
  expect(await first).toEqual([undefined, undefined]);
  expect(await cell.read()).toBeUndefined();
  expect(lines).toEqual([
    'sendPrompt goes out without a machine id (Deadline exceeded for sender-machine-id-first-push)',
  ]);
  cell.accept(' id ');
  expect(await cell.read()).toBe('id');
});
