import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { timeBareWindow } from './bareWindow.ts';

const LARGE_LIBRARY = 'require("playwright-core")';

/**
 * What an app of browser and Node starts with: a window with a plain page, and a process that loads one large library.
 * A quick machine shortens the start of a browser more than that of code, so a window alone would measure the machine.
 */
export async function timeBareParts(dataFolder: string): Promise<number> {
  const windowMs = await timeBareWindow(dataFolder);
  const startedAt = performance.now();
  const library = spawn(process.execPath, ['-e', LARGE_LIBRARY], { stdio: 'ignore' });
  const [code] = (await once(library, 'exit')) as [number | null];
  if (code !== 0) throw new Error('The library could not be loaded.');
  return windowMs + performance.now() - startedAt;
}

/** Starts the second of the two parts, and waits until it has loaded. It stays until it is killed. */
export async function openBareProgram(): Promise<ChildProcess> {
  const stay = `${LARGE_LIBRARY}; console.log('loaded'); setInterval(() => {}, 60_000)`;
  const program = spawn(process.execPath, ['-e', stay], { stdio: ['ignore', 'pipe', 'inherit'] });
  await once(program.stdout, 'data');
  return program;
}
