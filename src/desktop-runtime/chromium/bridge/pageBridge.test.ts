import { once } from 'node:events';
import { type AddressInfo, BoundSocket, createServer } from 'node:net';
import { afterEach, expect, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import { createEvents } from '../../../foundation/ports/listeners.ts';
import type { Value } from '../../../foundation/ports/value.ts';
import { decodeValue, encodeValue } from '../../../foundation/ports/valueCodec.ts';
import { startLoopbackServer } from '../loopback/loopbackServer.ts';
import type { LiveTarget } from '../pages/liveTarget.ts';
import type { PageHandle } from '../pages/pageHandle.ts';
import { createSlot } from '../pages/slot.ts';
import { createPortRouter } from '../ports/portRouter.ts';
import { APP_ORIGIN } from '../schemes/addresses.ts';
import { createHostLine, type HostLine } from './hostLine.ts';
import type { ToBridge } from './messages.ts';
import { createPageBridge } from './pageBridge.ts';
import { createPagePorts, type PagePorts } from './pagePorts.ts';
import { HOST_BINDING } from './worldName.ts';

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
  const browser = createEvents<string, [unknown]>();
  const world = createSlot<number>();
  const session = {
    on: browser.on,
    tell() {},
    send: async (_: string, { arguments: [text] }: { arguments: { value: string }[] }) =>
      hear(decodeValue(text!.value) as unknown as ToBridge),
  };
  const target = { session } as unknown as LiveTarget;
  const bridge = createPageBridge({
    handle: { options: {}, scripts: { bridge: world }, target } as unknown as PageHandle,
    router,
    loopback: () => loopback,
    hear(message, answer) {
      if (message[0] !== 'call') return;
      const say = () => answer(['answer', message[1], message[1]]);
      if (message[2] === 'slow') slowAnswers.push(say);
      else say();
    },
  });
  bridge.attach(target);
  vi.stubGlobal('tambHost', (payload: string) =>
    browser.tell('Runtime.bindingCalled', { name: HOST_BINDING, payload, executionContextId: 3 }),
  );

  const answers: Value[] = [];
  const slowAnswers: (() => void)[] = [];
  const arrived: Value[] = [];
  let portCount = 0;
  let page: HostLine;
  let ports: PagePorts;
  function hear(message: ToBridge) {
    if (message[0] === 'socket') page.moveTo(message[1]);
    else if (message[0] === 'answer') answers.push(message[1]);
    else if (message[0] === 'frame') ports.receive(message[1]);
    else if (message[0] === 'told')
      for (const port of ports.open(message[3])) {
        portCount += 1;
        port.onmessage = ({ data }) => arrived.push(data);
      }
  }
  const openDocument = () => {
    page = createHostLine(hear, () => ports.closeAll());
    ports = createPagePorts((frame) => page.say(['frame', frame]));
    world.fill(3);
  };
  openDocument();

  return {
    sockets,
    answers,
    portCount: () => portCount,
    /** The host answers only when the returned function is called. */
    callSlowly(call: number) {
      page.say(['call', call, 'slow', null]);
      return () => slowAnswers.shift()!();
    },
    /** Opens the next document, in a new process that gives the same number to its context. */
    replaceDocument() {
      vi.clearAllTimers();
      world.empty();
      browser.tell('Runtime.executionContextsCleared', undefined);
      openDocument();
    },
    /** Checks both directions: a call gets its answer, and a port from the host brings what is posted to it. */
    async expectToWork(word: string) {
      const [ours, theirs] = router.pair();
      const closed = new Promise<void>((resolve) => void ours.onClosed(resolve));
      bridge.tell('port', null, [theirs]);
      ours.post(word);
      const call = answers.length + 1;
      page.say(['call', call, 'any', null]);
      await vi.waitFor(() => expect([answers.at(-1), arrived.at(-1)]).toEqual([call, word]));
      return { closed };
    },
  };
}

test('the bridge reconnects if the page is the first to notice a broken socket', async () => {
  const { sockets, expectToWork } = await open();
  await expectToWork('before');
  sockets[0]!.onmessage = null;
  sockets[0]!.onclose!(new Event('close') as never);
  await expectToWork('after');
});

test('the bridge reconnects if the host is the first to notice a broken socket', async () => {
  const { sockets, portCount, expectToWork } = await open();
  const { closed } = await expectToWork('before');
  const broken = sockets[0]!;
  const { onclose, onmessage } = broken;
  broken.onclose = null;
  broken.terminate();
  await closed;
  await expectToWork('after');
  // The broken socket's last message may still reach the page. A port that comes with it is dead.
  onmessage!.call(broken, { data: encodeValue(['told', 'port', null, [99]]) } as never);
  expect(portCount()).toBe(2);
  onclose!.call(broken, new Event('close') as never);
  await expectToWork('later');
});

test('messages that wait for a hanging socket are sent over the next one', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const { sockets, expectToWork } = await open({ hangingSockets: 1 });
  const working = expectToWork('late');
  vi.advanceTimersByTime(3_000);
  await working;
  expect(sockets).toHaveLength(2);
});

test('messages for a document that died before it had a socket don’t reach the next one', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const { sockets, answers, replaceDocument, callSlowly, expectToWork } = await open({ hangingSockets: 1 });
  expectToWork('lost').catch(() => {});
  await vi.waitUntil(() => sockets.length === 1);
  const answerLate = callSlowly(77);
  replaceDocument();
  answerLate();
  await expectToWork('after');
  expect(answers).not.toContain(77);
});
