import { createHash } from 'node:crypto';
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test } from 'vitest';
import { realClock } from '../../../../foundation/clock.ts';
import type { UpdateHabits } from '../../../../local-cloud/updates/habits.ts';
import { type LocalCloud, startLocalCloud } from '../../../../local-cloud/startLocalCloud.ts';
import { downloadUpdateFile, type UpdateDownload } from './resumableDownload.ts';
import { createUpdateFeed } from './updateFeed.ts';

let cloud: LocalCloud;
beforeAll(async () => void (cloud = await startLocalCloud()));
afterAll(() => cloud.stop());
beforeEach(() => cloud.control.clearFaults());

/** Doesn't wait between two attempts. */
const hasty = {
  ...realClock,
  schedule: (_: number, ...rest: [() => void]) => realClock.schedule(0, ...rest),
};

/** Asks the feed as an installed app does, and gives what a download of its answer needs. */
async function offered(updates: UpdateHabits, platform = 'linux') {
  await cloud.control.setHabits({ updates });
  const feed = createUpdateFeed({
    fetch,
    feedBaseUrl: `${cloud.addresses.backend}/updates`,
    platform,
    arch: 'x64',
    currentVersion: '1.0.0',
    getMachineId: async () => 'machine',
  });
  const folder = mkdtempSync(join(tmpdir(), 'update-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const offer = await feed.fetchUpdate('stable', new AbortController().signal);
  const download: UpdateDownload = {
    url: offer!.url,
    sha256: offer!.sha256,
    destination: join(folder, 'new'),
    partial: join(folder, 'partial'),
    signal: new AbortController().signal,
    clock: hasty,
  };
  return { offer, folder, download };
}

const fileCalls = async () => (await cloud.control.calls({ call: '/updates/file' })).length;
const digestOf = (path: string) => createHash('sha256').update(readFileSync(path)).digest('hex');

test('an interrupted download resumes where it broke off, and leaves nothing but the file', async () => {
  const { download, folder } = await offered({ version: '2.0.0', cuts: 2 });
  const before = await fileCalls();
  const seen: number[] = [];
  const digest = await downloadUpdateFile({ ...download, onProgress: (received) => seen.push(received) });

  expect(digest).toBe(download.sha256);
  expect(digestOf(download.destination)).toBe(digest);
  expect(readdirSync(folder)).toEqual(['new']);
  expect((await fileCalls()) - before).toBe(3);
  expect(seen).toEqual(seen.toSorted((a, b) => a - b));
});

test('a download that exceeds its limit is given up, and leaves nothing on the disk', async () => {
  const { download, folder } = await offered({ version: '2.0.0' });
  await expect(downloadUpdateFile({ ...download, largestBytes: 300_000 })).rejects.toThrow(
    'more than 300000 bytes',
  );
  expect(readdirSync(folder)).toEqual([]);
});

test('the next start resumes an earlier start’s download, unless the file has changed since', async () => {
  const first = await offered({ version: '2.0.0' });
  const aborted = new AbortController();
  const stopHalfway = (received: number, total: number | null) => {
    if (received > total! / 4) aborted.abort();
  };
  const cut = { ...first.download, signal: aborted.signal, onProgress: stopHalfway };
  await expect(downloadUpdateFile(cut)).rejects.toThrow();
  expect(existsSync(first.download.partial)).toBe(true);

  const beginnings: number[] = [];
  const resumed = { ...first.download, onProgress: (received: number) => beginnings.push(received) };
  await downloadUpdateFile(resumed);
  expect(beginnings[0]).toBeGreaterThan(1024 * 1024);

  // Under the same address, the maker has put another build.
  writeFileSync(first.download.partial, 'half of the old one');
  writeFileSync(`${first.download.partial}.validator`, `${first.download.url}\n"old"`);
  await downloadUpdateFile(first.download);
  expect(digestOf(first.download.destination)).toBe(first.download.sha256);
});

test.each<[string, UpdateHabits, number | null, string]>([
  ['another digest than the feed said', { digest: 'wrong' }, null, 'expected sha256'],
  ['a refusal', {}, 404, 'HTTP 404'],
  ['an outage', {}, 503, 'HTTP 503'],
])('%s fails the download, which leaves no file', async (_, habits, status, message) => {
  const { download, folder } = await offered({ version: '2.0.0', ...habits });
  if (status) await cloud.control.setFault({ call: '/updates/file', does: { kind: 'answer', status } });
  await expect(downloadUpdateFile(download)).rejects.toThrow(message);
  expect(readdirSync(folder)).toEqual([]);
});
