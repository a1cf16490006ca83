// A box downloads through this computer, against a relay that only pipes one socket into another.
// Host, relay and box share this process, so the figures hold the cost of both ends.
import { connect, createServer } from 'node:net';
import { type Duplex, Readable } from 'node:stream';
import { finished } from 'node:stream/promises';
import { setTimeout as sleep } from 'node:timers/promises';
import { listenOnLoopback } from '../src/local-cloud/serving/loopback.ts';
import { openTunnelRig } from '../src/main-app/box/egress/testing/tunnelRig.ts';
import { checkRatio } from './ratio.ts';

const PIECE = Buffer.alloc(64 * 1024, 'x');
const TOTAL_MIB = 256;
const ROUNDS = 5;

const flood = () => Readable.from(Array.from({ length: TOTAL_MIB * 16 }, () => PIECE));
const portOf = async (server: ReturnType<typeof createServer>) =>
  Number(new URL(await listenOnLoopback(server, {})).port);

const host = await portOf(createServer((socket) => flood().pipe(socket)));
const relay = await portOf(createServer((socket) => connect(host, '127.0.0.1').pipe(socket)));

const rig = await openTunnelRig();
const computer = rig.startComputer('desk', { dialTarget: () => connect(host, '127.0.0.1') });
computer.setWish('on');
while (computer.state() !== 'connected') await sleep(10);

async function msToRead(stream: Duplex): Promise<number> {
  const start = performance.now();
  let bytes = 0;
  stream.on('data', (chunk: Buffer) => {
    bytes += chunk.length;
  });
  await finished(stream, { writable: false });
  if (bytes !== TOTAL_MIB * 1024 * 1024) throw new Error(`Only ${bytes} bytes came`);
  return performance.now() - start;
}

const [tunnelled, bare]: [number[], number[]] = [[], []];
for (let round = 0; round < ROUNDS; round++) {
  bare.push(await msToRead(connect(relay, '127.0.0.1')));
  tunnelled.push(await msToRead(rig.box.open('8.8.8.8', 443)));
}
checkRatio(`${TOTAL_MIB} MiB through the tunnel`, 'ms', tunnelled, bare, 2);
process.exit();
