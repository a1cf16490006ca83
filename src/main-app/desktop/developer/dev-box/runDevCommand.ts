import { spawn } from 'node:child_process';

export interface CommandResult {
  /** It ran, and ended with code 0. */
  isOk: boolean;
  /** The end of its output. */
  output: string;
}

const LONGEST_OUTPUT = 200_000;

/** Runs a developer's program. Never fails. */
export function runDevCommand(
  program: string,
  args: readonly string[],
  options: { cwd?: string; env?: NodeJS.ProcessEnv; onOutput?(output: string): void } = {},
): Promise<CommandResult> {
  const { cwd, env, onOutput } = options;
  return new Promise((resolve) => {
    let output = '';
    const child = spawn(program, args, { cwd, env, stdio: ['ignore', 'pipe', 'pipe'] });
    for (const stream of [child.stdout, child.stderr])
      stream.setEncoding('utf8').on('data', (text: string) => {
        output = (output + text).slice(-LONGEST_OUTPUT);
        onOutput?.(output);
      });
    child.on('error', (error) => resolve({ isOk: false, output: `${output}\n${error}`.trim() }));
    child.on('close', (code) => resolve({ isOk: code === 0, output: output.trim() }));
  });
}
