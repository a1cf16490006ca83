import { expect, test, vi } from 'vitest';
import type { CallFault } from '../../local-cloud/serving/faults.ts';
import type { TailReply } from '../../local-cloud/testing/testApp.ts';
import { botIds } from '../../local-cloud/world/setup/startingIds.ts';
import { boxAsleepStatus } from '../../contracts/coordinator/gatewayWire.ts';
import { findFreePorts } from '../../foundation/network/testing/freePorts.ts';
import { HostRefusedError } from '../hostRefusedError.ts';
import { openTestCloud } from '../testing/testCloud.ts';
import type { TestRuntime } from '../testing/testRuntime.ts';

const { cloud, openRuntime } = await openTestCloud();
const promptOf = (clientNonce: string) => ({ agentId: botIds.box, prompt: 'Once', clientNonce });
const sendsOf = async (nonce: string) =>
  (await cloud.control.calls({ call: 'sendPrompt' })).filter(
    ({ body }) => (body as { clientNonce?: string } | undefined)?.clientNonce === nonce,
  ).length;
const shownOf = async ({ host }: TestRuntime, nonce: string) => {
  const args = { id: botIds.box, limit: 500 };
  const { entries } = await host.app.command<TailReply>('getAgentTranscriptTail', args);
  return entries.filter((entry) => entry.clientNonce === nonce).length;
};
const lostReply = { call: 'sendPrompt', times: 1, does: { kind: 'lose-reply' } } as const;

test('a prompt whose answer is lost goes out again only to a gateway that knows it by its nonce', async () => {
  const runtime = await openRuntime();
  const { call } = runtime;
  await cloud.control.setFault(lostReply);
  await expect(call('sendPrompt', promptOf('p1'))).rejects.toMatchObject({
    code: 'gateway-unreachable',
    transportKind: 'network',
  });
  expect(await sendsOf('p1')).toBe(1);
  expect(await call('promptAcceptanceStatus', { agentId: botIds.box, clientNonce: 'p1' })).toMatchObject({
    outcome: 'found',
  });

  // The page sends it again, and the answer shows what this gateway is like.
  expect(await call('sendPrompt', promptOf('p1'))).toEqual({ accepted: true });
  await cloud.control.setFault(lostReply);
  expect(await call('sendPrompt', promptOf('p2'))).toEqual({ accepted: true });
  expect(await sendsOf('p2')).toBe(2);
  for (const nonce of ['p1', 'p2']) expect(await shownOf(runtime, nonce)).toBe(1);
});

test('a prompt that may have arrived isn’t reported as refused when its second attempt is', async () => {
  const runtime = await openRuntime();
  await runtime.call('sendPrompt', promptOf('known'));
  await cloud.control.setFault(lostReply);
  const body = { error: 'Gone.', failureCode: 'send/agent-unavailable' };
  await cloud.control.setFault({ call: 'sendPrompt', times: 1, does: { kind: 'answer', status: 400, body } });
  await expect(runtime.call('sendPrompt', promptOf('doubt'))).rejects.toMatchObject({
    code: 'gateway-unreachable',
  });
  expect([await sendsOf('doubt'), await shownOf(runtime, 'doubt')]).toEqual([2, 1]);
});

const slackDraft = { type: 'slack-draft', draft: { target: '#all', body: 'Hi' } };
const patience: [method: string, args: object, seconds: number][] = [
  ['sendPrompt', promptOf('silence'), 25],
  ['listAgents', {}, 20],
  ['getAgentTranscriptTail', { id: botIds.box, limit: 5 }, 20],
  ['discardDraft', { agentId: botIds.box, entryId: 'draft' }, 25],
  ['setAgentNotifyOnUpdates', { id: botIds.box, isEnabled: true }, 25],
  ['deleteAgentWorkflow', { id: botIds.box, workflowId: 'skill' }, 25],
  ['getAgentWorkflows', { id: botIds.box }, 25],
  // Files may go along, and a send that is given up too early goes out twice.
  ['sendDraft', { agentId: botIds.box, entryId: 'draft', draft: slackDraft }, 120],
];
test.each(patience)(
  'a gateway that never answers %s is asked once, and not waited for long',
  async (...of) => {
    const [method, args, seconds] = of;
    const { call, clock, events } = await openRuntime();
    await events.until(({ family }) => family === 'agents-roster-seed');
    // A second attempt would get its answer at once.
    await cloud.control.setFault({ call: method, times: 1, does: { kind: 'wait', ms: 3_600_000 } });
    const givenUp = expect(call(method, args)).rejects.toMatchObject({ transportKind: 'timeout' });
    while (!clock.pendingMs().includes(seconds * 1_000)) await clock.advance(0);
    await clock.advance(seconds * 1_000);
    await givenUp;
  },
);

test('an answer on a card goes out though its window closes while the box wakes', async () => {
  const { call, host, page, events } = await openRuntime();
  await events.until(({ family }) => family === 'agents-roster-seed');
  const { resolveGatewayConnection } = host.executors;
  const wake = Promise.withResolvers<void>();
  host.executors.resolveGatewayConnection = async (...asked) => {
    await wake.promise;
    return resolveGatewayConnection(...asked);
  };
  const card = { agentId: botIds.box, entryId: 'closed window' };
  const answer = expect(call('dismissWidget', card)).rejects.toThrow('closed');
  page.session.dispose();
  await answer;
  await page.session.settled;
  wake.resolve();
  await expect.poll(() => cloud.control.calls({ call: 'dismissWidget' })).toHaveLength(1);
});

const refusals: [what: string, status: number, body: object, failure: object][] = [
  [
    'a reason',
    400,
    { error: 'Too long.', failureCode: 'send/message-too-long' },
    { code: 'gateway-command', message: 'Too long.', failureCode: 'send/message-too-long', httpStatus: 400 },
  ],
  ['no word', 503, {}, { message: 'gateway sendPrompt failed: {}', httpStatus: 503 }],
];
test.each(refusals)('a prompt that is refused with %s is not repeated', async (_, status, body, failure) => {
  const { call } = await openRuntime();
  const before = (await cloud.control.calls({ call: 'sendPrompt' })).length;
  await cloud.control.setFault({ call: 'sendPrompt', does: { kind: 'answer', status, body } });
  await expect(call('sendPrompt', promptOf(`refused ${status}`))).rejects.toMatchObject(failure);
  expect(await cloud.control.calls({ call: 'sendPrompt' })).toHaveLength(before + 1);
});

test('while the way to the box is missing nothing is sent, and the page learns why', async () => {
  const { call, host, askAsHost, events } = await openRuntime();
  await events.until(({ family }) => family === 'agents-roster-seed');
  const { resolveGatewayConnection } = host.executors;
  const paths: string[] = [];
  host.executors.resolveGatewayConnection = ({ path }) => {
    paths.push(path);
    const failureMetadata = { kind: 'access-denied' } as const;
    throw new HostRefusedError(path, {
      code: 'refused',
      message: 'Not yours.',
      transportKind: 'access_denied',
      failureMetadata,
    });
  };
  const denied = { message: 'Not yours.', transportKind: 'access_denied' };
  await expect(call('sendPrompt', promptOf('denied'))).rejects.toMatchObject(denied);
  expect(paths.filter((path) => path === 'sendPrompt')).toHaveLength(2);

  // The pause begins while the host looks for the way.
  host.executors.resolveGatewayConnection = async (request, signal) => {
    const pause = { paused: true, state: 'client-pause' };
    expect(await askAsHost('setGatewayPaused', pause)).toEqual({ status: 'ok', value: { paused: true } });
    return resolveGatewayConnection(request, signal);
  };
  await expect(call('sendPrompt', promptOf('denied'))).rejects.toMatchObject({
    transportKind: 'box_blocked',
    failureMetadata: { kind: 'box-blocked', reason: 'client-pause', display: null },
  });
  host.executors.resolveGatewayConnection = resolveGatewayConnection;
  await askAsHost('setGatewayPaused', { paused: false, state: 'unpaused' });
  expect(await sendsOf('denied')).toBe(0);
  expect(await call('sendPrompt', promptOf('denied'))).toEqual({ accepted: true });
});

test('a call that a rebuilt box refuses is retried once with a fresh connection, whose refusal counts', async () => {
  const { call, host, askAsHost } = await openRuntime();
  await host.reports.until(({ kind }) => kind === 'stream-connected');
  const { resolveGatewayConnection } = host.executors;
  let isAway = true;
  host.executors.resolveGatewayConnection = async (request, signal) => {
    // What was refused hasn't arrived, so a prompt gets its second attempt.
    if (request.isStoredRefused && request.path === 'sendPrompt' && isAway) {
      isAway = false;
      throw new HostRefusedError(request.path, { code: 'internal', message: 'Away.' });
    }
    const fresh = await resolveGatewayConnection(request, signal);
    return request.isStoredRefused ? fresh : { ...fresh, token: 'of the box before', isStored: true };
  };
  expect(await call('sendPrompt', promptOf('rebuilt'))).toEqual({ accepted: true });
  expect(await call('countAgents')).toBeGreaterThan(0);
  const creation = { name: 'Rook', description: '', clientNonce: 'rook' };
  expect(await call('createAgent', creation)).toHaveProperty('agent');
  // The events are back without any time having passed.
  void askAsHost('reconnectGateway');
  await host.reports.until(({ kind }) => kind === 'stream-connected', 2);

  const does = { kind: 'answer', status: 401, body: { error: 'Not you.' } } as const;
  await cloud.control.setFault({ call: 'sendPrompt', does });
  await expect(call('sendPrompt', promptOf('unwelcome'))).rejects.toMatchObject({ message: 'Not you.' });
  expect(await sendsOf('unwelcome')).toBe(2);
});

test('a page learns at once that the box can’t be reached, and the next prompt goes out when it can', async () => {
  const { call, host } = await openRuntime();
  const { resolveGatewayConnection } = host.executors;
  const [port] = await findFreePorts(1);
  host.executors.resolveGatewayConnection = () => ({ baseUrl: `http://127.0.0.1:${port}` });
  const refused = { code: 'gateway-unreachable', transportKind: 'refused' };
  await expect(call('sendPrompt', promptOf('offline'))).rejects.toMatchObject(refused);
  await expect(call('listAgents')).rejects.toMatchObject(refused);
  host.executors.resolveGatewayConnection = resolveGatewayConnection;
  expect(await call('sendPrompt', promptOf('offline'))).toEqual({ accepted: true });
});

test('a second attempt never reaches another gateway than the first', async () => {
  const { call, host } = await openRuntime();
  await call('sendPrompt', promptOf('proof'));
  const { resolveGatewayConnection } = host.executors;
  let sends = 0;
  host.executors.resolveGatewayConnection = async (request, signal) => {
    const descriptor = await resolveGatewayConnection(request, signal);
    const isSecond = request.path === 'sendPrompt' && ++sends === 2;
    return isSecond
      ? { ...descriptor, baseUrl: descriptor.baseUrl.replace('127.0.0.1', 'localhost') }
      : descriptor;
  };
  await cloud.control.setFault(lostReply);
  await expect(call('sendPrompt', promptOf('moved'))).rejects.toThrow(
    'send retry aborted: the gateway endpoint changed mid-send',
  );
  expect(await sendsOf('moved')).toBe(1);
});

test('a Bot’s creation is repeated with the same nonce, and only if the gateway knows nonces', async () => {
  const { call, clock } = await openRuntime();
  const creation = (clientNonce: string) => ({ name: 'Nova', description: '', clientNonce });
  const answer = (clientNonce: string) =>
    ({ kind: 'answer', status: 200, body: { agent: { id: 'bot-nova' }, clientNonce } }) as const;
  const set = (does: CallFault['does']) => cloud.control.setFault({ call: 'createAgent', times: 1, does });

  await set({ kind: 'lose-reply' });
  await expect(call('createAgent', creation('c1'))).rejects.toMatchObject({ transportKind: 'network' });
  await set(answer('c1'));
  expect(await call('createAgent', creation('c1'))).toMatchObject({ agent: { id: 'bot-nova' } });

  await set({ kind: 'lose-reply' });
  await set(answer('c2'));
  const created = call('createAgent', creation('c2'));
  while (!clock.pendingMs().includes(500)) await clock.advance(0);
  await clock.advance(500);
  expect(await created).toMatchObject({ clientNonce: 'c2' });
});

test.each([
  ['read', 'countAgents', undefined],
  ['setting', 'setAgentNotifyOnUpdates', { id: botIds.box, isEnabled: true }],
])('a %s whose connection ends before the answer is sent once more', async (_, method, args) => {
  const { call } = await openRuntime();
  await cloud.control.setFault({ call: method, times: 1, does: { kind: 'lose-reply' } });
  await expect(call(method, args)).resolves.toBeDefined();
});

test('Bots whose deletion got no answer are deleted, and not reported as kept', async () => {
  const { call } = await openRuntime();
  const { agent } = (await call('createAgent', {
    name: 'Moth',
    description: '',
    clientNonce: 'moth',
  })) as { agent: { id: string } };
  await cloud.control.setFault({ call: 'deleteAgents', times: 1, does: { kind: 'lose-reply' } });
  expect(await call('deleteAgents', { ids: [agent.id] })).toEqual({ transcript: [] });
});

test("only a person's call wakes a sleeping box, and brings its events back", async () => {
  const { call, host, clock, askAsHost } = await openRuntime();
  await host.reports.until(({ kind }) => kind === 'stream-connected');
  const { resolveGatewayConnection, requestBoxIntent } = host.executors;
  // The first way is one that the host remembers; it leads to the box, and wakes nobody.
  let isRemembered = true;
  host.executors.resolveGatewayConnection = ({ path }, signal) =>
    resolveGatewayConnection({ path: isRemembered ? 'gateway' : path }, signal);
  host.executors.requestBoxIntent = (args, signal) => {
    isRemembered = false;
    return requestBoxIntent(args, signal);
  };
  await cloud.control.sleepBox();
  await askAsHost('noteBoxAsleep');
  while (!clock.pendingMs().includes(500)) await clock.advance(0);

  const asleep = { transportKind: 'pod_hibernated' };
  await expect(call('countAgents', null, { demand: 'background' })).rejects.toMatchObject(asleep);
  await expect(call('getHostStatus', { includeManagedCapabilities: true })).rejects.toMatchObject(asleep);
  const answered = vi.fn();
  void call('sendPrompt', promptOf('wake up')).then(answered);
  // It takes a while to wake, in which it refuses everything.
  await vi.waitFor(async () => {
    await clock.advance(250);
    expect(answered).toHaveBeenCalledExactlyOnceWith({ accepted: true });
  });
  expect(await sendsOf('wake up')).toBe(2);
  // Without any further time having passed.
  await host.reports.until(({ kind }) => kind === 'stream-connected', 2);
});

const HIDE = 'setAgentHiddenFromSidebar';
type Executors = Awaited<ReturnType<typeof openRuntime>>['host']['executors'];
type WayToBox = Awaited<ReturnType<Executors['resolveGatewayConnection']>>;

/** The box sleeps at the first try to hide a Bot; the second one goes another way. */
async function openWithSleepingBox(secondWay: (way: WayToBox) => WayToBox) {
  const runtime = await openRuntime();
  await runtime.events.until(({ family }) => family === 'agents-roster-seed');
  const does = { kind: 'answer', status: boxAsleepStatus, body: {} } as const;
  await cloud.control.setFault({ call: HIDE, times: 1, does });
  const { executors } = runtime.host;
  const { resolveGatewayConnection } = executors;
  let ways = 0;
  executors.resolveGatewayConnection = async (request, signal) => {
    const way = await resolveGatewayConnection(request, signal);
    return request.path === HIDE && ++ways === 2 ? secondWay(way) : way;
  };
  const hide = (isHidden: boolean) => runtime.call(HIDE, { id: botIds.box, isHidden });
  return { ...runtime, hide, waysTaken: () => ways };
}

test('calls to a waking box arrive in the order in which they were made', async () => {
  // By then, the box is looked for, and isn't up yet.
  const { call, clock, hide } = await openWithSleepingBox((way) => ({
    ...way,
    baseUrl: `${way.baseUrl}/starting`,
  }));
  const earlier = hide(true);
  await vi.waitFor(() => expect(clock.pendingMs()).toContain(250));
  const later = hide(false);
  await call('countAgents', null, { demand: 'background' });
  await clock.advance(250);
  await Promise.all([earlier, later]);
  expect((await cloud.control.calls({ call: HIDE })).map(({ body }) => body)).toMatchObject(
    [true, true, false].map((isHidden) => ({ isHidden })),
  );
});

test('a call to a sleeping box goes out even if the way to it was lost for a moment as it woke', async () => {
  const { hide, waysTaken } = await openWithSleepingBox(() => {
    throw new Error('unavailable');
  });
  await hide(true);
  expect(waysTaken()).toBe(3);
});

test('an answer that doesn’t fit its method is refused, naming the wrong field', async () => {
  const { call } = await openRuntime();
  const page = { entries: [], ordered: { replicaKey: 'k', epoch: 'e', sequence: '1' } };
  await cloud.control.setFault({
    call: 'getAgentTranscriptTail',
    times: 1,
    does: { kind: 'answer', status: 200, body: page },
  });
  const read = { id: botIds.box, limit: 5 };
  await expect(call('getAgentTranscriptTail', read)).rejects.toMatchObject({
    code: 'gateway-malformed-reply',
    message: expect.stringContaining('ordered: sequence: type number'),
  });
  expect(await call('getAgentTranscriptTail', read)).toMatchObject({ entries: expect.any(Array) });
});
