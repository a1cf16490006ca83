import { spawnSync } from 'node:child_process';
import { Problem } from '../system/problem.ts';

/** Gives what the program has printed. */
export function runTool(program: string, ...args: string[]): string {
  const { status, stdout, stderr, error } = spawnSync(program, args, { encoding: 'utf8' });
  if (error) throw new Problem(`${program} can’t be run: ${error.message}`);
  if (status !== 0) throw new Problem(`${program} failed:\n${stderr}`);
  return stdout;
}
