import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { afterEach, expect, test } from 'vitest';

const folder = mkdtempSync(join(tmpdir(), `one-cloud-${'long'.repeat(30)}-`));
const started: ChildProcess[] = [];
afterEach(() => {
  for (const process of started) process.kill('SIGKILL');
  rmSync(folder, { recursive: true, force: true });
});

async function start() {
  const main = join(import.meta.dirname, '../main.ts');
  const cloud = spawn(process.execPath, [main, '--attached', '--state', folder], {
    stdio: ['pipe', 'pipe', 'inherit'],
  });
  started.push(cloud);
  const [line] = (await once(createInterface(cloud.stdout), 'line')) as [string];
  return { cloud, line, backend: (JSON.parse(line) as { backend: string }).backend };
}

test('processes started on one folder share a cloud, which ends only with the last of them', async () => {
  const killed = await start();
  killed.cloud.kill('SIGKILL');
  await once(killed.cloud, 'exit');

  const both = await Promise.all([start(), start()]);
  expect(both[0].line).toBe(both[1].line);
  // Either of them may be the one that runs the cloud.
  const exits = both.map(({ cloud }) => once(cloud, 'exit'));
  for (const { cloud, backend } of both) {
    expect((await fetch(backend)).status).toBe(404);
    cloud.stdin.end();
  }
  await Promise.all(exits);
});
