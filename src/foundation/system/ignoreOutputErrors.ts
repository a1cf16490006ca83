import { stderr, stdout } from 'node:process';

/**
 * The terminal or program that reads this process's output may be gone before it. A failed write would otherwise be a
 * fault, whose report fails in the same way, without end.
 */
export function ignoreOutputErrors(): void {
  for (const output of [stdout, stderr]) output.on('error', () => {});
}
