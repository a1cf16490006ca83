// A Bot fetches 100 MiB from this computer: how much memory the daemon takes meanwhile.
import { randomBytes } from 'node:crypto';
import { appendFileSync, mkdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { withApp } from '../e2e/harness/withApp.ts';

const MIB = 1024 * 1024;
/** Sent pieces lie about until they are collected, so "flat" is a plateau well below the size of the file. */
const MOST_GROWTH_MB = 60;

const residentMb = (pid: number) =>
  (Number(/VmRSS:\s+(\d+)/.exec(readFileSync(`/proc/${pid}/status`, 'utf8'))?.[1]) * 1024) / 1e6;

await withApp({ world: {}, hasDaemon: true }, async (app) => {
  const root = app.installation.computerRoot;
  const log = app.page.getByRole('log');
  const download = async (sizeMib: number) => {
    const block = randomBytes(MIB);
    for (let count = 0; count < sizeMib; count++) appendFileSync(join(root, `${sizeMib}.bin`), block);
    await app.chat.send(`look ${sizeMib}.bin`);
    await log.getByRole('button', { name: 'Allow once', exact: true }).click();
    await log.getByText(`It has ${sizeMib * MIB} bytes.`).waitFor({ timeout: 40_000 });
  };

  mkdirSync(root, { recursive: true });
  await app.chat.botRow('Server Bot').click();
  // The first download loads what every later one needs.
  await download(1);
  const daemon = app.family().find(({ command }) => command.includes('local-exec-daemon.js'));
  if (!daemon) throw new Error('no daemon');

  const beforeMb = residentMb(daemon.id);
  let peakMb = beforeMb;
  const sampler = setInterval(() => (peakMb = Math.max(peakMb, residentMb(daemon.id))), 5);
  try {
    for (const sizeMib of [30, 100]) {
      await download(sizeMib);
      console.log(
        `${sizeMib} MiB: the daemon grew by ${(peakMb - beforeMb).toFixed(0)} MB from ${beforeMb.toFixed(0)} (at most ${MOST_GROWTH_MB})`,
      );
    }
  } finally {
    clearInterval(sampler);
  }
  if (peakMb - beforeMb > MOST_GROWTH_MB) throw new Error('the download takes too much memory');
});
