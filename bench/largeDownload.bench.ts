// A Bot fetches 100 MiB from this computer, by either transport: how much memory the daemon takes meanwhile.
import { randomBytes } from 'node:crypto';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { request } from '../src/local-cloud/user-computer/errand.ts';
import { openDaemonRig, peakMegabytesOf } from '../src/local-exec-daemon/testing/daemonRig.ts';

const MIB = 1024 * 1024;
/** Sent pieces lie about until they are collected, so "flat" is a plateau well below the size of the file. */
const MOST_GROWTH_MB = 60;

await using rig = await openDaemonRig();
const daemon = rig.startDaemon();

async function download(transport: 'backend' | 'box', sizeMib: number) {
  const path = `${sizeMib}.bin`;
  writeFileSync(join(rig.root, path), Buffer.alloc(sizeMib * MIB, randomBytes(MIB)));
  const frame = { case: 'download', value: { path, ...rig.approve('read-file', path) } } as const;
  const { byteCount, failure } = await request(await rig[transport](), frame, AbortSignal.timeout(40_000));
  if (byteCount !== sizeMib * MIB) throw new Error(failure);
}

// The first downloads load what every later one needs.
await Promise.all([download('backend', 1), download('box', 2)]);
const beforeMb = peakMegabytesOf(daemon);
for (const transport of ['box', 'backend'] as const) {
  await download(transport, 100);
  const growthMb = peakMegabytesOf(daemon) - beforeMb;
  console.log(
    `100 MiB to the ${transport}: the daemon grew by ${growthMb.toFixed(0)} MB from ${beforeMb.toFixed(0)} (at most ${MOST_GROWTH_MB})`,
  );
  if (!(growthMb <= MOST_GROWTH_MB)) throw new Error('the download takes too much memory');
}
