import { expect, test } from 'vitest';
import type { Value } from '../ports/value.ts';
import { createPortPair } from '../ports/port.ts';
import { onAbort } from '../timing/abort.ts';
import { createPortSession, type PortSessionDeps } from './portSession.ts';
import type { SessionFrame } from './portSession.ts';

type Deps = Partial<PortSessionDeps<string>>;

/** Two sessions over a real port: the first one calls, the second one serves. */
function openSessions(calling: Deps, serving: Deps) {
  const ports = createPortPair();
  const [caller, server] = [calling, serving].map((deps, at) => {
    const port = ports[at as 0 | 1];
    const session = createPortSession<string>({
      port: { post: (frame) => port.post(frame as Value), close: port.close },
      parseFrame: (value) => (typeof value === 'string' ? value : (value as SessionFrame<string>)),
      failureOf: (error) => (error instanceof Error ? `${error.name}: ${error.message}` : String(error)),
      opens: at === 0,
      ...deps,
    });
    port.onValue(session.handleMessage);
    port.onClosed(session.handlePortClosed);
    return session;
  });
  for (const port of ports) port.start();
  return { caller: caller!, server: server!, ports };
}

test('calls, answers and events cross the port, and values that can’t be sent fail', async () => {
  const events: unknown[] = [];
  const { caller, server } = openSessions(
    { onEvent: (family, payload) => events.push([family, payload]) },
    {
      onServing: (session) => session.postEvent('hello', undefined),
      async dispatchRequest({ method, args, demand }) {
        if (method === 'echo') return { status: 'ok', value: [args, demand] };
        if (method === 'nothing') return { status: 'ok', value: undefined };
        if (method === 'function') return { status: 'ok', value: () => 0 };
        throw new RangeError(method);
      },
    },
  );
  // Nobody has said hello on this side yet.
  server.postEvent('too early', 1);
  const answers = await Promise.all([
    caller.call('echo', { a: 1 }, { demand: 'background' }),
    caller.call('nothing', undefined),
    caller.call('function', null),
    caller.call('boom', null),
    caller.call('echo', () => 0),
  ]);
  expect(answers).toEqual([
    { status: 'ok', value: [{ a: 1 }, 'background'] },
    { status: 'ok', value: null },
    { status: 'failed', failure: expect.stringContaining('TypeError') },
    { status: 'failed', failure: 'RangeError: boom' },
    { status: 'failed', failure: expect.stringContaining('TypeError') },
  ]);
  expect(events).toEqual([['hello', null]]);
});

test('a cancelled call fails at once and stops the work on the other side, and its late answer is ignored', async () => {
  const started = Promise.withResolvers<AbortSignal>();
  const finish = Promise.withResolvers<void>();
  const { caller } = openSessions(
    {},
    {
      async dispatchRequest({ method, signal }) {
        if (method === 'quick') return { status: 'ok', value: 'still there' };
        started.resolve(signal);
        await finish.promise;
        return { status: 'ok', value: 'late' };
      },
    },
  );
  const cancelling = new AbortController();
  const call = caller.call('slow', null, { signal: cancelling.signal });
  const signal = await started.promise;
  cancelling.abort(new Error('enough'));
  expect(await call).toEqual({ status: 'failed', failure: 'Error: enough' });
  await new Promise<void>((resolve) => onAbort(signal, resolve));
  finish.resolve();
  expect(await caller.call('quick', null)).toEqual({ status: 'ok', value: 'still there' });
});

const hello = (protocolVersion: number) => ({ kind: 'lifecycle', phase: 'hello', protocolVersion });
const request = { kind: 'request', requestId: '1', method: 'm', args: 0 };
const breaches: [what: string, by: 'caller' | 'server', value: unknown, detail: string][] = [
  ['a refused frame', 'caller', 'frame must be an object', 'frame must be an object'],
  ['a call to a side that serves none', 'server', request, 'this side of the port serves no requests'],
  ['a call under the number of an open one', 'caller', request, 'request 1 is open already'],
  ['a second hello', 'caller', hello(1), 'hello came twice'],
];
test.each(breaches)('%s ends the session on both sides, with the reason', async (_, by, value, detail) => {
  const serving = Promise.withResolvers<void>();
  const { caller, server, ports } = openSessions(
    { onServing: () => serving.resolve() },
    { dispatchRequest: () => new Promise(() => {}) },
  );
  const open = caller.call('never answered', null);
  await serving.promise;
  ports[by === 'caller' ? 0 : 1].post(value as Value);
  const end = { outcome: 'protocol-breach', detail };
  expect(await Promise.all([caller.settled, server.settled])).toEqual([end, end]);
  expect(await open).toMatchObject({ status: 'failed' });
});

test('a side with another protocol version is refused', async () => {
  const { server, ports } = openSessions({ opens: false }, {});
  ports[0].post(hello(2));
  expect(await server.settled).toMatchObject({ detail: 'unsupported protocol version 2' });
});

test('a session that is asked to end is settled once the other side has closed the port', async () => {
  const stopped = Promise.withResolvers<void>();
  const { caller, server } = openSessions(
    {},
    {
      dispatchRequest: ({ signal }) =>
        new Promise((resolve) =>
          signal.addEventListener('abort', () => {
            stopped.resolve();
            resolve({ status: 'ok', value: null });
          }),
        ),
    },
  );
  const open = caller.call('wait', null);
  caller.dispose();
  expect(await open).toMatchObject({ status: 'failed' });
  expect(await caller.call('late', null)).toMatchObject({ status: 'failed' });
  await stopped.promise;
  expect(await Promise.all([caller.settled, server.settled])).toEqual([
    { outcome: 'requested', detail: null },
    { outcome: 'requested', detail: null },
  ]);
});
