import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { root } from '../build/root.ts';

/** Runs the test runner, whose journeys all use this build of the app. True when everything has passed. */
export async function runTests(build: string, args: string[]): Promise<boolean> {
  const env = { ...process.env, TAMB_TEST_BUILD: build };
  const [code] = await once(spawn('vitest', ['run', ...args], { cwd: root, env, stdio: 'inherit' }), 'exit');
  return code === 0;
}
