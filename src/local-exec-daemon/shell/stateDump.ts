import { randomUUID } from 'node:crypto';
import { readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { ShellRun, ShellState } from './terminal.ts';

export const STATE_MARKER = '__MIVREN_STATE_MARKER__';
export const MOST_DUMP_BYTES = 16 * 1024 * 1024;

export interface DumpMarkers {
  start: string;
  end: string;
}

/** Undefined unless the dump is whole. Its first line is the working folder. */
export function readDumpBetween(output: string, { start, end }: DumpMarkers): ShellState | undefined {
  const from = output.indexOf(`${start}\n`);
  const to = output.lastIndexOf(`\n${end}`);
  if (from < 0 || to <= from + start.length) return undefined;
  const [cwd = '', ...state] = output.slice(from + start.length + 1, to).split('\n');
  return { cwd, state: state.join('\n') };
}

/** Start-up files print what they like, so nothing before the marker counts. */
export function afterStateMarker(output: string): string {
  const at = output.indexOf(`${STATE_MARKER}\n`);
  return at < 0 ? '' : output.slice(at + STATE_MARKER.length + 1);
}

/** The shell's PATH, as `captureState` has it printed. */
export const lineBeforeStateMarker = (output: string): string =>
  output.split(`\n${STATE_MARKER}\n`, 1)[0]?.split('\n').at(-1) ?? '';

export const newDumpFile = (): ShellRun['dump'] => ({
  kind: 'file',
  path: join(tmpdir(), `mivren-state-${randomUUID()}`),
});

/** Empty when there is no dump, or one too large to keep. */
export async function collectDump(
  dump: ShellRun['dump'],
  piped: AsyncIterable<Buffer> | undefined,
  exited: Promise<unknown>,
): Promise<string> {
  if (dump.kind === 'file') {
    await exited;
    const text = await readFile(dump.path, 'utf8').catch(() => '');
    await rm(dump.path, { force: true }).catch(() => {});
    return text;
  }
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of piped ?? []) if ((size += chunk.length) <= MOST_DUMP_BYTES) chunks.push(chunk);
  return size <= MOST_DUMP_BYTES ? Buffer.concat(chunks).toString() : '';
}
