import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import type { Value } from '../src/foundation/ports/value.ts';
import { createPortPair, type Port } from '../src/foundation/ports/port.ts';
import type { HostControl } from '../src/node-agent-coordinator/hostControl.ts';
import { createSlotRuntime } from '../src/node-agent-coordinator/routing/slotRuntime.ts';
import { CoordinatorSessionFanout } from '../src/node-agent-coordinator/sessionFanout.ts';
import { checkRatio, median } from './ratio.ts';

const MANY = 10_000;
const FEW = 1_000;

/** An answer as it grows, word by word, in the gateway's own form. */
const eventText = (sequence: number) => {
  const ordered = { replicaKey: 'transcript:bot-box', epoch: 't1', sequence };
  const message = { type: 'text', content: 'All that the Bot has written so far, and é. '.repeat(6) };
  const entry = { id: 'e-1', seq: 1, kind: 'send-message', timestampMs: 1, streaming: true, message };
  const payload = { type: 'updated', agentId: 'bot-box', sessionId: '', entry, ordered };
  return `data: ${JSON.stringify({ channel: 'transcript', payload })}\n\n`;
};
const bursts = new Map(
  [FEW, MANY].map((count) => [
    count,
    Buffer.from(Array.from({ length: count }, (_, at) => eventText(at + 1)).join('')),
  ]),
);

const server = createServer((request, response) => {
  const count = Number(request.url?.split('/')[1]);
  response.writeHead(200, { 'content-type': 'text/event-stream' });
  response.write(bursts.get(count));
}).listen(0, '127.0.0.1');
await once(server, 'listening');
const addressOf = (count: number) => `http://127.0.0.1:${(server.address() as AddressInfo).port}/${count}`;

/** Resolves when all events have come, and fails when one is missing or comes at another's place. */
function allArrive(port: Port, count: number, stampOf: (value: Value) => number): Promise<void> {
  const done = Promise.withResolvers<void>();
  let last = 0;
  port.onValue((value) => {
    const sequence = stampOf(value);
    if (Number.isNaN(sequence)) return;
    if (sequence !== last + 1) done.reject(new Error(`event ${sequence} came after ${last}`));
    last = sequence;
    if (last === count) done.resolve();
  });
  port.start();
  return done.promise;
}

interface StampedEvent {
  payload?: { ordered?: { sequence: number } };
}
const sequenceOf = (event: unknown) => (event as StampedEvent).payload?.ordered?.sequence ?? Number.NaN;

/** What no relay can do without: read, cut, parse, post. */
async function bareRelay(count: number): Promise<void> {
  const [ours, page] = createPortPair();
  const arrived = allArrive(page, count, sequenceOf);
  const closing = new AbortController();
  const reply = await fetch(`${addressOf(count)}/v1/events`, { signal: closing.signal });
  const decoder = new TextDecoder();
  let text = '';
  const relay = async () => {
    for await (const chunk of reply.body ?? []) {
      text += decoder.decode(chunk, { stream: true });
      const blocks = text.split('\n\n');
      text = blocks.pop() ?? '';
      for (const block of blocks) ours.post(JSON.parse(block.slice(5)));
    }
  };
  relay().catch(() => {});
  await arrived;
  closing.abort();
}

async function throughCoordinator(count: number): Promise<void> {
  const [ours, page] = createPortPair();
  const arrived = allArrive(page, count, sequenceOf);
  const host = {
    resolveGatewayConnection: async () => ({ baseUrl: addressOf(count) }),
    report() {},
  } as unknown as HostControl;
  const runtime = createSlotRuntime({
    host,
    log() {},
    post: (family, payload) => pages.postEvent(family, payload),
  });
  const pages = new CoordinatorSessionFanout(
    { post: (frame) => ours.post(frame as Value), close: ours.close },
    { dispatchRequest: runtime.dispatchPageRequest, onServing() {} },
  );
  pages.handleMessage({ kind: 'lifecycle', phase: 'hello', protocolVersion: 1 });
  await arrived;
  runtime.dispose();
}

async function timeOf(run: () => Promise<void>): Promise<number> {
  const beganAt = performance.now();
  await run();
  return performance.now() - beganAt;
}

setFlagsFromString('--expose-gc');
const collectGarbage = runInNewContext('gc') as () => void;
const heapMegabytes = () => {
  collectGarbage();
  return process.memoryUsage().heapUsed / 2 ** 20;
};

// In turns, so that whatever else the machine does slows all alike. The first rounds warm up.
const rounds = [];
let heapBefore = 0;
for (let round = 0; round < 15; round++) {
  if (round === 3) heapBefore = heapMegabytes();
  rounds.push({
    bare: await timeOf(() => bareRelay(MANY)),
    many: await timeOf(() => throughCoordinator(MANY)),
    few: await timeOf(() => throughCoordinator(FEW)),
  });
}
const heapAfter = heapMegabytes();
const measured = rounds.slice(3);
const timesOf = (name: 'bare' | 'many' | 'few') => measured.map((round) => round[name]);
const growth = median(timesOf('many')) / median(timesOf('few')) / (MANY / FEW);
console.log(`one event of 10,000 costs ${growth.toFixed(2)} times one of 1,000`);
console.log(`memory after twelve bursts: ${(heapAfter - heapBefore).toFixed(1)} MB more than before`);
server.closeAllConnections();
server.close();
checkRatio('10,000 events', 'ms', timesOf('many'), timesOf('bare'), 2);
