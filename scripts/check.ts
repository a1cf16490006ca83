import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { generateSchema } from './build/schema.ts';
import { root } from './build/root.ts';
import { generateThemeTokens } from './build/themeTokens.ts';
import { runScript } from './system/problem.ts';

const checks: [name: string, program: string, ...args: string[]][] = [
  ['types', 'tsc'],
  ['lint', 'oxlint', '--deny-warnings', '--report-unused-disable-directives'],
  ['format', 'biome', 'ci', '--colors=off', '--diagnostic-level=error'],
  ['texts', process.execPath, 'scripts/texts.ts', 'check'],
];

/** Types, lint, format and translations, side by side; each prints when it has ended. */
export async function check(): Promise<boolean> {
  generateSchema();
  generateThemeTokens();
  const results = await Promise.all(checks.map(([name, program, ...args]) => runCheck(name, program, args)));
  return results.every(Boolean);
}

async function runCheck(name: string, program: string, args: string[]): Promise<boolean> {
  const began = performance.now();
  // In a run of everything, more waits for the build beside them.
  const run = spawn('nice', [program, ...args], { cwd: root, stdio: ['ignore', 'pipe', 'pipe'] });
  let output = '';
  for (const stream of [run.stdout, run.stderr]) stream.on('data', (part: Buffer) => (output += part));
  const [code] = (await once(run, 'close')) as [number | null];
  const seconds = ((performance.now() - began) / 1000).toFixed(1);
  const summary = program === process.execPath ? output.trim() : 'fine';
  console.log(
    code === 0 ? `${name}: ${summary} (${seconds} s)` : `${name}: failed (${seconds} s)\n${output}`,
  );
  return code === 0;
}

if (import.meta.main) await runScript(async () => ((await check()) ? 0 : 1));
