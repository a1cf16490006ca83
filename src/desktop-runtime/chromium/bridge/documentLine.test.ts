import { once } from 'node:events';
import { type AddressInfo, BoundSocket, createServer } from 'node:net';
import { afterEach, expect, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import type { Value } from '../../../foundation/ports/value.ts';
import { decodeValue } from '../../../foundation/ports/valueCodec.ts';
import { startLoopbackServer } from '../loopback/loopbackServer.ts';
import { createPortRouter } from '../ports/portRouter.ts';
import { APP_ORIGIN } from '../schemes/addresses.ts';
import { createDocumentLine, type DocumentLine } from './documentLine.ts';
import { createHostLine } from './hostLine.ts';
import type { ToBridge, ToHost } from './messages.ts';
import { createPagePorts } from './pagePorts.ts';

const cleanUps: (() => void)[] = [];
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  for (const cleanUp of cleanUps.splice(0)) cleanUp();
});

/** A page and a host in one process, with a real socket between them. The host answers each call with its number. */
async function open({ hangingSockets = 0 } = {}) {
  const loopback = await startLoopbackServer(new BoundSocket({ host: '127.0.0.1', port: 0 }));
  const silent = createServer().listen(0, '127.0.0.1');
  await once(silent, 'listening');
  const { port: silentPort } = silent.address() as AddressInfo;

  const sockets: WebSocket[] = [];
  cleanUps.push(() => {
    for (const socket of sockets) socket.onclose = null;
    loopback.close();
    silent.close();
  });
  vi.stubGlobal(
    'WebSocket',
    class extends WebSocket {
      constructor(address: string) {
        const isHanging = sockets.length < hangingSockets;
        super(isHanging ? `ws://127.0.0.1:${silentPort}` : address, { origin: APP_ORIGIN });
        this.on('error', () => {});
        sockets.push(this);
      }
    },
  );

  const router = createPortRouter();
  let present: DocumentLine | null = null;
  const lineOf = (): DocumentLine => {
    const line = createDocumentLine({
      router,
      loopback,
      callScript: async (text) => hear(decodeValue(text) as unknown as ToBridge),
      hear: (message: ToHost) => message[0] === 'call' && line.say(['answer', message[1], message[1]]),
      onBroken() {
        if (present === line) present = null;
      },
    });
    return (present ??= line);
  };
  vi.stubGlobal('tambHost', (text: string) => (present ?? lineOf()).receive(text));

  const answers: Value[] = [];
  const arrived: Value[] = [];
  const page = createHostLine(hear, () => ports.closeAll());
  const ports = createPagePorts((frame) => page.say(['frame', frame]));
  function hear(message: ToBridge) {
    if (message[0] === 'socket') page.moveTo(message[1]);
    else if (message[0] === 'answer') answers.push(message[1]);
    else if (message[0] === 'frame') ports.receive(message[1]);
    else if (message[0] === 'told')
      for (const port of ports.open(message[3])) port.onmessage = ({ data }) => arrived.push(data);
  }

  return {
    sockets,
    hasLine: () => present !== null,
    /** Both ways work: a call gets its answer, and a port that the host gives brings what is posted to it. */
    async expectToWork(word: string) {
      const [ours, theirs] = router.pair();
      (present ?? lineOf()).tell('port', null, [theirs]);
      ours.post(word);
      const call = answers.length + 1;
      page.say(['call', call, 'any', null]);
      await vi.waitFor(() => expect([answers.at(-1), arrived.at(-1)]).toEqual([call, word]));
    },
  };
}

test('the page may be the first to hear that the socket broke', async () => {
  const { sockets, expectToWork } = await open();
  await expectToWork('before');
  sockets[0]!.onmessage = null;
  sockets[0]!.onclose!(new Event('close') as never);
  await expectToWork('after');
});

test('the host may be the first to hear it', async () => {
  const { sockets, hasLine, expectToWork } = await open();
  await expectToWork('before');
  const broken = sockets[0]!;
  const { onclose } = broken;
  broken.onclose = null;
  broken.terminate();
  await vi.waitUntil(() => !hasLine());
  await expectToWork('after');
  onclose!.call(broken, new Event('close') as never);
  await expectToWork('later');
});

test('what waits for a socket that hangs goes over the next one', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const { sockets, expectToWork } = await open({ hangingSockets: 1 });
  const working = expectToWork('late');
  vi.advanceTimersByTime(3_000);
  await working;
  expect(sockets).toHaveLength(2);
});
