import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { timeBareWindow } from './bareWindow.ts';

/**
 * What an app of browser and Node starts with: a window with a plain page, and a process that loads one large library.
 * A quick machine shortens the start of a browser more than that of code, so a window alone would measure the machine.
 */
export async function timeBareParts(dataFolder: string): Promise<number> {
  const windowMs = await timeBareWindow(dataFolder);
  const startedAt = performance.now();
  const library = spawn(process.execPath, ['-e', 'require("playwright-core")'], { stdio: 'ignore' });
  const [code] = (await once(library, 'exit')) as [number | null];
  if (code !== 0) throw new Error('The library could not be loaded.');
  return windowMs + performance.now() - startedAt;
}
