// A Bot fetches 100 MiB from this computer and puts as much on it, by either transport: how much memory the daemon
// takes meanwhile.
import { randomBytes } from 'node:crypto';
import { statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { RequestFrame } from '../src/local-cloud/user-computer/computer.ts';
import { request } from '../src/local-cloud/user-computer/errand.ts';
import { openDaemonRig, peakMegabytesOf } from '../src/local-exec-daemon/testing/daemonRig.ts';

const MIB = 1024 * 1024;
/** Pieces lie about until they are collected, so "flat" is a plateau well below the size of the file. */
const MOST_GROWTH_MB = 60;
const TRANSPORTS = ['box', 'backend'] as const;
type Transport = (typeof TRANSPORTS)[number];

await using rig = await openDaemonRig();
const daemon = rig.startDaemon();

const contentOf = (sizeMib: number) => Buffer.alloc(sizeMib * MIB, randomBytes(MIB));
const ask = async (transport: Transport, frame: RequestFrame) =>
  request(await rig[transport](), frame, AbortSignal.timeout(40_000));

async function download(transport: Transport, sizeMib: number) {
  const path = `${transport}.bin`;
  writeFileSync(join(rig.root, path), contentOf(sizeMib));
  const value = { path, ...rig.approve('read-file', path) };
  const { byteCount, failure } = await ask(transport, { case: 'download', value });
  if (byteCount !== sizeMib * MIB) throw new Error(failure);
}

async function upload(transport: Transport, sizeMib: number) {
  const path = `from-${transport}.bin`;
  const value = { path, data: contentOf(sizeMib), ...rig.approve('write-file', path) };
  const { failure } = await ask(transport, { case: 'upload', value });
  if (failure || statSync(join(rig.root, path)).size !== sizeMib * MIB) throw new Error(failure);
}

// The first ones load what every later one needs.
for (const move of [download, upload]) await Promise.all(TRANSPORTS.map((transport) => move(transport, 1)));
const beforeMb = peakMegabytesOf(daemon);
for (const move of [download, upload])
  for (const transport of TRANSPORTS) {
    await move(transport, 100);
    const growthMb = peakMegabytesOf(daemon) - beforeMb;
    console.log(
      `${move.name} of 100 MiB, ${transport}: the daemon's peak has grown by ${growthMb.toFixed(0)} MB from ${beforeMb.toFixed(0)} (at most ${MOST_GROWTH_MB})`,
    );
    if (!(growthMb <= MOST_GROWTH_MB)) throw new Error(`the ${move.name} takes too much memory`);
  }
