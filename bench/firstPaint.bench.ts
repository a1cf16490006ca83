import { rmSync } from 'node:fs';
import { makeDataFolder } from '../e2e/harness/processes.ts';
import { buildProgram, startProgram } from '../e2e/harness/program.ts';
import { timeBareWindow } from './browser/bareWindow.ts';
import { checkRatio } from './ratio.ts';

/** From the start of the process to the first paint, for a host with its window and for a window alone. */
const file = await buildProgram('e2e/runtime/plainHost.ts');
const folders = { app: makeDataFolder(), bare: makeDataFolder() };
const times = { app: [] as number[], bare: [] as number[] };

// The first start of each makes its profile, and doesn't count.
for (let round = 0; round < 10; round++) {
  const startedAt = Date.now();
  const app = startProgram(file, ['paint.html'], {}, folders.app);
  const painted = await app.hear((line) => typeof line === 'number');
  times.app.push((painted as number) - startedAt);
  app.process.kill();
  await app.exit;
  times.bare.push(await timeBareWindow(folders.bare));
}
for (const folder of Object.values(folders)) rmSync(folder, { recursive: true, force: true });

checkRatio('first paint', 'ms', times.app.slice(1), times.bare.slice(1), 1.5);
