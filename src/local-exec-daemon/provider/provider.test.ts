import { EventEmitter, on } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { toBinary } from '@bufbuild/protobuf';
import { Code, ConnectError, createClient, createRouterTransport } from '@connectrpc/connect';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import {
  type OrvoBotUserComputerResponseFrame,
  SubmitOrvoBotUserComputerResponsesRequestSchema,
  UserComputerMethods,
} from '../../proto/duzaziru/v1/user_computer_pb.js';
import type { LocalExecutor, OriginExecutor } from '../executor/executorContract.ts';
import { createUploadSpool } from '../uploads/uploadSpool.ts';
import { createRunningRequests } from './runningRequests.ts';
import { openTakenRequests } from './takenRequests.ts';
import { startUserComputerProvider } from './userComputerProvider.ts';
import type { LoopEvent } from './watchLoop.ts';

const MIB = 1024 * 1024;
type Work = (requestId: string, respond: Parameters<OriginExecutor['handle']>[1]) => unknown;

function setUp(work: Work = (requestId, respond) => respond({ kind: 'file', requestId })) {
  const folder = mkdtempSync(join(tmpdir(), 'tamb-provider-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const clock = createManualClock();
  const arrivals = new EventEmitter();
  const queue = new Map<string, { requestId: string; frame: { case: 'download' | 'cancel'; value: {} } }>();
  const backend = {
    hearsAcks: true,
    refusal: null as Code | null,
    bytesPerMs: undefined as number | undefined,
    withdrawals: 0,
    watches: 0,
  };
  const frames: OrvoBotUserComputerResponseFrame[] = [];
  const started: string[] = [];
  const events: LoopEvent[] = [];
  const channel = {
    machineId: 'm',
    credential: 'c',
    expiresAtMs: 0,
    serverAuthoritative: false,
    accountScope: 'ada',
    backendUrl: 'x',
  };

  const transport = createRouterTransport(({ service }) =>
    service(UserComputerMethods, {
      async *watchOrvoBotUserComputerRequests(_, { signal }) {
        backend.watches++;
        const later = on(arrivals, 'request', { signal });
        yield { event: { case: 'connected', value: {} } };
        for await (const _arrival of later) yield { event: { case: 'notify', value: {} } };
      },
      async pollOrvoBotUserComputerRequests({ ackIds }) {
        if (ackIds.length > 0 && !backend.hearsAcks) throw new ConnectError('lost', Code.Unavailable);
        for (const id of ackIds) queue.delete(id);
        return { requests: [...queue].map(([id, frame]) => ({ id, frame })) };
      },
      async submitOrvoBotUserComputerResponses(request, { signal }) {
        if (backend.refusal) throw new ConnectError('no', backend.refusal);
        const { length } = toBinary(SubmitOrvoBotUserComputerResponsesRequestSchema, request);
        const { bytesPerMs } = backend;
        if (bytesPerMs) await new Promise<void>((resolve) => clock.schedule(length / bytesPerMs, resolve));
        signal.throwIfAborted();
        frames.push(...request.frames);
        return { acceptedCount: request.frames.length };
      },
      withdrawOrvoBotUserComputerPresence: () => ({ withdrawn: ++backend.withdrawals > 0 }),
    }),
  );
  const executor: LocalExecutor = {
    computerLabel: 'Desk',
    root: folder,
    terminalsFolder: folder,
    messages: { available: false },
    localTools: async () => ({ computerUse: [], device: [] }),
    deviceToolOffersAppConsent: () => false,
    localToolHelperName: () => undefined,
    async close() {},
    forOrigin: () => ({
      async handle(request, respond) {
        if (request.kind !== 'download') return;
        started.push(request.requestId);
        await work(request.requestId, respond);
      },
    }),
  };
  const start = () => {
    const provider = startUserComputerProvider({
      accountScope: 'ada',
      executor,
      taken: openTakenRequests(join(folder, 'taken.json')),
      uploads: createUploadSpool(folder),
      resolveChannel: () => ({ ...channel }),
      createClient: () => createClient(UserComputerMethods, transport),
      getStanding: () => 'ask',
      isSupervised: () => true,
      variant: '',
      onInflightChanged() {},
      onLoopEvent: (event) => events.push(event),
      clock,
      log() {},
    });
    onTestFinished(() => void provider.close({ withdrawPresence: true }));
    return provider;
  };
  const send = (requestId: string, kind: 'download' | 'cancel' = 'download') => {
    queue.set(`${kind} ${requestId}`, { requestId, frame: { case: kind, value: {} } });
    arrivals.emit('request');
  };
  /** Lets time pass until the check succeeds. */
  const eventually = (check: () => void) => vi.waitFor(() => clock.advance(250).then(check), { interval: 1 });
  const answers = () =>
    frames
      .filter(({ frame }) => frame.case !== 'messagesAccepted')
      .map(({ requestId, frame }) => `${requestId} ${frame.case}`);
  return { start, send, eventually, answers, backend, channel, clock, events, frames, queue, started };
}

test('a request whose acknowledgement dies with the daemon doesn’t run in the next one', async () => {
  const { start, send, eventually, answers, backend, started, queue } = setUp();
  backend.hearsAcks = false;
  const first = start();
  send('a');
  await eventually(() => expect(answers()).toEqual(['a file']));
  await first.close({ withdrawPresence: false });
  expect(backend.withdrawals).toBe(0);

  backend.hearsAcks = true;
  start();
  await eventually(() => expect([answers(), queue.size]).toEqual([['a file', 'a fileError'], 0]));
  expect(started).toEqual(['a']);
});

test('requests beyond eight wait and are kept alive, and never start if cancelled or abandoned', async () => {
  const gate = Promise.withResolvers<void>();
  const { start, send, eventually, answers, backend, started, frames } = setUp(() => gate.promise);
  const provider = start();
  for (const id of '0123456789') send(id);
  await eventually(() => expect(frames.map(({ requestId }) => requestId)).toContain('9'));
  send('8', 'cancel');
  await eventually(() => expect(answers()).toEqual(['8 fileError']));

  const closed = provider.close({ withdrawPresence: true });
  gate.resolve();
  await closed;
  expect([started.join(''), answers(), backend.withdrawals]).toEqual([
    '01234567',
    ['8 fileError', '9 fileError'],
    1,
  ]);
});

test('eight long commands leave room for a listing, and a ninth waits', async () => {
  const started: string[] = [];
  const gate = Promise.withResolvers<void>();
  const requests = createRunningRequests({
    executor: () => ({
      handle(request) {
        if ('requestId' in request) started.push(request.requestId);
        return gate.promise;
      },
    }),
    respond() {},
    onCountChanged() {},
    log() {},
  });
  const ask = (requestId: string, args: string) =>
    requests.startRequest({
      kind: 'exec',
      requestId,
      serverMessageJson: JSON.stringify({ [args]: {} }),
      authorization: 'none',
    });
  for (const id of '12345678') ask(id, 'shellStreamArgs');
  ask('ninth', 'backgroundShellSpawnArgs');
  ask('listing', 'lsArgs');
  expect(started.slice(7)).toEqual(['8', 'listing']);
  gate.resolve();
  await vi.waitFor(() => expect(started).toContain('ninth'));
});

test('after failed submits, only final answers are sent again, and a file with a gap becomes one error', async () => {
  const { start, send, eventually, answers, backend, clock, started } = setUp((requestId, respond) =>
    respond({ kind: 'file', requestId, bytes: new Uint8Array(requestId === 'large' ? 6 * MIB : 1) }),
  );
  backend.refusal = Code.Unavailable;
  start();
  send('small');
  send('large');
  await eventually(() => expect(started).toHaveLength(2));
  const until = clock.now() + 10_000;
  await eventually(() => expect(clock.now()).toBeGreaterThan(until));
  backend.refusal = null;
  await eventually(() => expect(answers()).toEqual(['small file', 'large fileError']));
});

test('what a command prints, its exit and its end arrive in this order, also after an outage', async () => {
  const { start, send, eventually, answers, backend, clock } = setUp(async (requestId, respond) => {
    void respond({ kind: 'client', requestId, message: { shellStream: { stdout: { data: 'hi' } } } });
    void respond({ kind: 'client', requestId, message: { shellStream: { exit: {} } } });
    await eventually(() => expect(clock.now()).toBeGreaterThan(0));
    void respond({ kind: 'control', requestId, message: { streamClose: {} } });
  });
  backend.refusal = Code.Unavailable;
  start();
  send('ls');
  const until = clock.now() + 10_000;
  await eventually(() => expect(clock.now()).toBeGreaterThan(until));
  backend.refusal = null;
  await eventually(() => expect(answers()).toEqual(['ls client', 'ls client', 'ls control']));
});

test('on a slow line a large file arrives, and a short answer doesn’t wait for its end', async () => {
  const { start, send, eventually, answers, backend } = setUp(async (requestId, respond) => {
    const pieceCount = requestId === 'large' ? 12 : 1;
    for (let index = 1; index <= pieceCount; index++)
      await respond({ kind: 'file', requestId, bytes: new Uint8Array(MIB / 2), hasMore: index < pieceCount });
  });
  backend.bytesPerMs = 50;
  start();
  send('large');
  await eventually(() => expect(answers()).toHaveLength(1));
  send('small');
  await eventually(() => expect(answers()).toHaveLength(13));
  expect(answers().indexOf('small file')).toBeLessThan(6);
});

test('a refused credential is reported, and holds back answers and their source until it works again', async () => {
  let madeCount = 0;
  const { start, send, eventually, backend, events, frames } = setUp(async (requestId, respond) => {
    while (++madeCount <= 20)
      await respond({ kind: 'file', requestId, bytes: new Uint8Array(MIB / 2), hasMore: madeCount < 20 });
  });
  backend.refusal = Code.Unauthenticated;
  start();
  send('a');
  await eventually(() => expect(events.map(({ kind }) => kind)).toContain('credential-refused'));
  expect(madeCount).toBeLessThan(10);
  backend.refusal = null;
  const seqs = () => frames.flatMap(({ frame }) => (frame.case === 'file' ? [frame.value.seq] : []));
  await eventually(() => expect(seqs()).toEqual([...Array(20).keys()]));
});

test('another account’s channel is never used', async () => {
  const { start, send, eventually, backend, channel, events, started } = setUp();
  const provider = start();
  await eventually(() => expect(backend.watches).toBe(1));
  channel.accountScope = 'bob';
  await provider.rehelloIfChanged();
  send('a');
  await eventually(() =>
    expect(events.filter(({ kind }) => kind === 'channel-missing').length).toBeGreaterThan(1),
  );
  expect([backend.watches, started]).toEqual([1, []]);
});

test('a silent watch is reopened with a longer time limit, as the backend may have little to say', async () => {
  const { start, eventually, backend, clock, events } = setUp();
  start();
  await eventually(() => expect(backend.watches).toBe(1));
  await clock.advance(45_000);
  await eventually(() => expect(backend.watches).toBe(2));
  expect(events).toContainEqual({ kind: 'disconnected', reason: 'silent' });
  await clock.advance(80_000);
  expect(backend.watches).toBe(2);
});

test('network changes during the cooldown renew the watch once, when it ends', async () => {
  const { start, eventually, backend, clock } = setUp();
  const provider = start();
  await eventually(() => expect(backend.watches).toBe(1));
  for (let count = 0; count < 3; count++) provider.noteNetworkChange();
  await vi.waitFor(() => expect(backend.watches).toBe(2));
  await eventually(() => expect(backend.watches).toBe(3));
  await clock.advance(20_000);
  expect(backend.watches).toBe(3);
});
