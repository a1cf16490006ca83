import { createHash } from 'node:crypto';
import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { createKeptZipStore } from './keptZips.ts';
import { createSquirrelFeedServer } from './squirrelFeedServer.ts';

function zipFile(text = 'a build') {
  const folder = mkdtempSync(join(tmpdir(), 'mac-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const path = join(folder, 'update.zip');
  writeFileSync(path, text);
  return { folder, path, sha256: createHash('sha256').update(text).digest('hex') };
}

test('a Mac’s updater finds the build in a feed on this computer', async () => {
  const { path } = zipFile();
  const server = createSquirrelFeedServer();
  onTestFinished(server.stop);
  const address = await server.start({ version: '2.0.0', zipPath: path, pubDate: '2026-01-02' });
  const offer = await (await fetch(`${address}?v=1`)).json();
  expect(offer).toEqual({
    url: new URL('/update.zip', address).href,
    name: 'Orvo Bot 2.0.0',
    pub_date: '2026-01-02',
  });
  expect(await (await fetch(offer.url)).text()).toBe('a build');
  expect((await fetch(address, { method: 'HEAD' })).status).toBe(405);
  expect((await fetch(`${address}/extra`)).status).toBe(404);
});

test('only the latest build is kept, and a changed file fails its verification', async () => {
  const { folder, path, sha256 } = zipFile();
  const store = createKeptZipStore(join(folder, 'kept'));
  expect(await store.peek()).toBeNull();
  await store.keep(path, { targetVersion: '1.5.0', sha256 });
  const kept = await store.keep(path, { targetVersion: '2.0.0', sha256, releaseName: 'Two' });
  expect(readdirSync(join(folder, 'kept'))).toHaveLength(2);
  expect(await createKeptZipStore(join(folder, 'kept')).peek()).toEqual(kept);
  expect(await store.verify(kept)).toBe(true);
  writeFileSync(kept.zipPath, 'another build');
  expect(await store.verify(kept)).toBe(false);

  await expect(store.keep(join(folder, 'none'), { targetVersion: '3.0.0', sha256 })).rejects.toThrow();
  expect((await store.peek())?.targetVersion).toBe('2.0.0');
  await store.discard(kept);
  expect(readdirSync(join(folder, 'kept'))).toEqual([]);
});

test('a record that names a file outside its folder is ignored', async () => {
  const { folder, sha256 } = zipFile();
  const record = { version: 1, fileName: '../update.zip', targetVersion: '2.0.0', sha256 };
  writeFileSync(join(folder, 'kept-update.json'), JSON.stringify(record));
  expect(await createKeptZipStore(folder).peek()).toBeNull();
});
