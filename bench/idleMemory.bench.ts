import { readFileSync, rmSync } from 'node:fs';
import { setTimeout as sleep } from 'node:timers/promises';
import { familyOf, makeDataFolder } from '../e2e/harness/processes.ts';
import { buildProgram, startProgram } from '../e2e/harness/program.ts';
import { openBareWindow } from './browser/bareWindow.ts';
import { checkRatio } from './ratio.ts';

/** What all processes of a host with one idle window hold, against those of a window alone. */
const SETTLING_MS = 5000;
const file = await buildProgram('e2e/runtime/plainHost.ts');
const folders = { app: makeDataFolder(), bare: makeDataFolder() };

const host = startProgram(file, ['paint.html'], {}, folders.app);
await host.hear('loaded');
const bare = await openBareWindow('paint.html', folders.bare);
await bare.told;
await sleep(SETTLING_MS);
const [ours, theirs] = [folders.app, folders.bare].map(memoryMb);
await Promise.all([host.clean(), bare.end()]);
rmSync(folders.bare, { recursive: true, force: true });

checkRatio('memory', 'MB', [ours!], [theirs!], 1.5);

/** Pages that processes share count once. */
function memoryMb(dataFolder: string): number {
  const kilobytes = familyOf(dataFolder).map(({ id }) => {
    const [, size] = /^Pss:\s+(\d+)/m.exec(readFileSync(`/proc/${id}/smaps_rollup`, 'utf8')) ?? [];
    return Number(size ?? 0);
  });
  return kilobytes.reduce((sum, size) => sum + size, 0) / 1024;
}
