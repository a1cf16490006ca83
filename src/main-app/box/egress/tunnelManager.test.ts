import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { connect, createServer, type Socket } from 'node:net';
import { buffer, text } from 'node:stream/consumers';
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, onTestFinished, test, vi } from 'vitest';
import { type WebSocket, WebSocketServer } from 'ws';
import { encodeTunnelFrame } from '../../../contracts/host/egressTunnelWire.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { refuseUpgrade } from '../../../local-cloud/egress/tunnelEnd.ts';
import { listenOnLoopback } from '../../../local-cloud/serving/loopback.ts';
import { UNRESTRICTED_POLICY } from './destinations/egressPolicy.ts';
import type { PolicyAnswer } from './policyProvider.ts';
import { openTunnelRig } from './testing/tunnelRig.ts';
import type { TunnelManagerDeps } from './tunnelManager.ts';

const until = <T>(read: () => T) => expect.poll(read, { interval: 5 });
const MIB = 1024 * 1024;

/** Every address that passes leads to one host on this computer. */
async function open(
  deps: Partial<TunnelManagerDeps> = {},
  serve = (socket: Socket): unknown => socket.pipe(socket),
) {
  const rig = await openTunnelRig();
  const host = createServer({ allowHalfOpen: true }, (socket) => serve(socket.on('error', () => {})));
  const port = Number(new URL(await listenOnLoopback(host, {})).port);
  onTestFinished(() => {
    rig.close();
    host.close();
  });
  const dialled: string[] = [];
  const clock = createManualClock();
  const computer = rig.startComputer('desk', {
    clock,
    dialTarget(address) {
      dialled.push(address);
      return connect(port, '127.0.0.1');
    },
    ...deps,
  });
  const turnOn = async () => {
    computer.setWish('on');
    await until(computer.state).toBe('connected');
  };
  const ask = (name: string) =>
    text(rig.box.open(name, 443).end('hello')).catch((error: Error) => error.message);
  return { rig, computer, clock, dialled, turnOn, ask };
}

test('bytes pass whole and in order, also those sent before the dial; refusals are counted', async () => {
  const { rig, computer, clock, dialled, turnOn, ask } = await open();
  await turnOn();
  const sent = randomBytes(3 * MIB);
  expect((await buffer(rig.box.open('8.8.8.8', 443).end(sent))).equals(sent)).toBe(true);
  // The system's resolver reads each of these as the loopback address.
  for (const name of ['localhost', 'LOCALHOST', '2130706433', '127.1'])
    expect(await ask(name)).toBe('forbidden');
  expect(dialled).toEqual(['8.8.8.8']);
  expect(computer.status()).toEqual({ state: 'connected', relayedStreams: 1, refusedPrivateSites: 3 });
  await clock.advance(60_000);
  expect(computer.events.filter(({ phase }) => phase === 'refused_private')).toMatchObject([{ count: 4 }]);
});

test('damaged frames are ignored, and the link stays open', async () => {
  const { rig, computer, dialled } = await open();
  const linked = Promise.withResolvers<WebSocket>();
  const server = new WebSocketServer({ noServer: true });
  rig.accept = (request, socket, head) => server.handleUpgrade(request, socket, head, linked.resolve);
  computer.setWish('on');
  const link = await linked.promise;
  const opening = (json: string) => Buffer.from(`\x01\0\0\0\x07${json}`);
  const frames = [
    'text',
    Buffer.of(1, 0),
    Buffer.of(9, 0, 0, 0, 7),
    Buffer.of(2, 0, 0, 0, 8, 65),
    ...[
      '{',
      'null',
      '{"port":1}',
      '{"host":"1.1.1.1","port":65536}',
      '{"host":"1.1.1.1\\u0000.a","port":1}',
    ].map(opening),
    opening('{"host":"8.8.8.8","port":1}'),
    opening('{"host":"9.9.9.9","port":1}'),
    Buffer.of(2, 0, 0, 0, 7),
  ];
  const data = encodeTunnelFrame({ kind: 'data', streamId: 7, payload: Buffer.from('still here') });
  for (const frame of [...frames, data]) link.send(frame);
  expect((await once(link, 'message'))[0]).toEqual(data);
  expect(dialled).toEqual(['8.8.8.8']);
});

test.each(['host', 'box'])('a flood from the %s stops while the other side doesn’t read', async (sender) => {
  const accepted = Promise.withResolvers<Socket>();
  const { rig, turnOn } = await open({}, accepted.resolve);
  await turnOn();
  const ends = [rig.box.open('8.8.8.8', 443).on('error', () => {}), await accepted.promise] as const;
  const [from, to] = sender === 'box' ? ends : [ends[1], ends[0]];
  const piece = Buffer.alloc(MIB);
  let [sentMib, mostMib] = [0, 128];
  const flood = (async () => {
    for (; sentMib < mostMib; sentMib++) if (!from.write(piece)) await once(from, 'drain');
  })();
  for (let before = -1; before !== sentMib; await sleep(200)) before = sentMib;
  expect(sentMib).toBeLessThan(100);
  mostMib = sentMib + 16;
  to.resume();
  await flood;
});

test('a second computer stands by until it claims the route, and a release doesn’t take it from the holder', async () => {
  const { rig, computer, turnOn } = await open();
  await turnOn();
  const laptop = rig.startComputer('laptop');
  laptop.setWish('on');
  await until(laptop.state).toBe('standby');
  laptop.claim();
  await until(() => [computer.state(), laptop.state()]).toEqual(['standby', 'connected']);
  computer.setWish('released');
  await until(computer.record.isEmpty).toBe(true);
  expect(rig.box.route()).toBe('tunnel');
});

test('a release that fails waits for the next connection, also across a restart', async () => {
  const { rig, computer, turnOn } = await open();
  await turnOn();
  computer.dispose();
  await until(rig.box.route).toBe('awaited');
  const refuse = vi.fn<typeof rig.accept>((_, socket) => refuseUpgrade(socket, 503));
  rig.accept = refuse;
  const restarted = rig.startComputer('desk', { record: computer.record });
  restarted.setWish('released');
  await until(() => restarted.lines.length).toBe(1);
  await sleep(50);
  expect([refuse.mock.calls.length, restarted.record.isEmpty()]).toEqual([1, false]);
  rig.accept = rig.box.accept;
  restarted.setBoxConnection({ ...rig.connection });
  await until(() => [rig.box.route(), restarted.record.isEmpty()]).toEqual(['own', true]);
});

test('claiming the route over a silent link reconnects first', async () => {
  const { rig, computer, clock, turnOn } = await open();
  rig.accept = (request, socket, head) => {
    rig.box.accept(request, socket, head);
    if (request.headers['x-tamb-tunnel-mode'] !== 'claim') setImmediate(() => socket.pause());
  };
  await turnOn();
  await clock.advance(30_000);
  computer.claim();
  await until(() => computer.events).toMatchObject([
    { phase: 'attached', mode: 'if-free' },
    { phase: 'stale_reset', reason: 'claim' },
    { phase: 'detached', reason: 'stale' },
    { phase: 'attached', mode: 'claim' },
  ]);
});

test('policies tighten at once, loosen only for another box, and end when they can’t be refreshed', async () => {
  const allowing = (...allowedDomains: string[]): PolicyAnswer => ({
    kind: 'policy',
    policy: { ...UNRESTRICTED_POLICY, restricted: true, allowedDomains },
    privateRules: [],
  });
  const fetchPolicy = vi.fn(async () => allowing('a.example', 'b.example'));
  const lookupHost = async () => [{ address: '8.8.8.8' }];
  const { rig, computer, clock, turnOn, ask } = await open({ fetchPolicy, lookupHost });
  const answers = async () => {
    await clock.advance(0);
    await until(computer.state).toBe('connected');
    return Promise.all(['a.example', 'b.example', 'c.example'].map(ask));
  };
  await turnOn();
  fetchPolicy.mockResolvedValue(allowing('b.example', 'c.example'));
  computer.setBoxConnection(rig.connection);
  expect(await answers()).toEqual(['unlisted', 'hello', 'unlisted']);
  computer.setBoxConnection({ ...rig.connection, bearer: 'of a new box' });
  expect(await answers()).toEqual(['unlisted', 'hello', 'hello']);

  fetchPolicy.mockRejectedValue(new Error('offline'));
  computer.recheck('resume');
  await clock.advance(5000);
  expect(computer.state()).toBe('connected');
  await clock.advance(10_000);
  await until(() => [computer.state(), rig.box.route()]).toEqual(['connecting', 'awaited']);
});

test('a deployment that turned the tunnel off is asked again at growing intervals', async () => {
  const { computer, clock } = await open({
    fetchPolicy: async () => ({ kind: 'turned-off', byDeployment: true }),
  });
  computer.setWish('on');
  await clock.advance(140 * 60_000);
  expect(computer.lines.map((line) => /\d+/.exec(line)?.[0])).toEqual(['5', '10', '20', '40', '60', '60']);
  expect(computer.state()).toBe('off');
});
