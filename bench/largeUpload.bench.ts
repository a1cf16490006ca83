// A 150 MiB video goes to the store while one of its parts breaks: how much memory the host takes, and what goes again.
import { randomBytes } from 'node:crypto';
import { appendFileSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { askHost } from '../e2e/harness/hostCalls.ts';
import { withApp } from '../e2e/harness/withApp.ts';
import { botIds } from '../src/local-cloud/world/setup/startingIds.ts';

const MIB = 1024 * 1024;
const MOST_GROWTH_MB = 50;
const BROKEN_PART = '/parts/7';

/**
 * The kernel gives VmRSS in units of 1024 bytes, so 200000 there becomes 204.8 MB, in millions of
 * bytes.
 */
const residentMb = (pid: number) =>
  (Number(/VmRSS:\s+(\d+)/.exec(readFileSync(`/proc/${pid}/status`, 'utf8'))?.[1]) * 1024) / 1e6;

await withApp({ world: {} }, async (app) => {
  const { control } = app.cloud;
  const send = async (filename: string, sizeMib: number) => {
    const sourcePath = join(app.dataFolder, filename);
    const block = randomBytes(MIB);
    // Appending one block again and again writes 150 MiB while this process holds only 1 MiB of
    // it.
    for (let count = 0; count < sizeMib; count++) appendFileSync(sourcePath, block);
    const staged = await askHost(app.page, 'stageAttachmentPath', { filename, sourcePath });
    if (!staged.ok) throw new Error(`not staged: ${staged.reason}`);
    const files = { paths: [staged.path], filenames: [filename] };
    if (
      !(await askHost(app.page, 'commitStagedAttachments', {
        agentId: botIds.server,
        storeRouted: true,
        ...files,
      }))
    )
      throw new Error('not committed');
  };
  const partsSent = async () =>
    (await control.calls()).filter(({ server }) => server === 'store').map(({ call }) => call);

  await app.chat.botRow('Server Bot').click();
  // The first upload loads the HTTP client, whatever its size.
  await send('small.mp4', 1);
  // The store's calls pile up over the whole run, so this count later cuts off those of the small
  // upload.
  const sentBefore = (await partsSent()).length;
  await control.setFault({ call: BROKEN_PART, times: 1, does: { kind: 'answer', status: 500 } });

  const beforeMb = residentMb(app.process.pid);
  let peakMb = beforeMb;
  // Memory is read about every 5 ms while the upload is awaited; the timer is cleared on failure
  // too, or it would keep the process alive.
  const sampler = setInterval(() => (peakMb = Math.max(peakMb, residentMb(app.process.pid))), 5);
  await send('large.mp4', 150).finally(() => clearInterval(sampler));

  const parts = (await partsSent()).slice(sentBefore);
  // A part counts from its second sending on: in /parts/6, /parts/7, /parts/7 the last stands at
  // index 2 but is first found at 1.
  const again = parts.filter((part, index) => parts.indexOf(part) !== index);
  console.log(`${new Set(parts).size} parts, sent again: ${again.join(', ')}`);
  console.log(
    `the host grew by ${(peakMb - beforeMb).toFixed(1)} MB from ${beforeMb.toFixed(0)} (at most ${MOST_GROWTH_MB})`,
  );
  // Joined, the list equals the broken part only if that went again exactly once: none gives an
  // empty text, two a text with a comma.
  if (again.join() !== BROKEN_PART) throw new Error('other parts than the broken one went again');
  if (peakMb - beforeMb >= MOST_GROWTH_MB) throw new Error('the upload takes too much memory');
});
