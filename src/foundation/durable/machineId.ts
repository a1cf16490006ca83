import { randomUUID } from 'node:crypto';
import { isUnknownRecord } from '../validate/records.ts';
import { openDurableFileSync, type ParsedDurableFile } from './durableFile.ts';
import { reportDesktopDurableFileLine } from './fileWarnings.ts';
import { createTambDurableFileOwner } from './fileOwner.ts';

const VERSION = 1;

/**
 * The text that names this computer, made at the first call and again when the file is damaged. Fails with
 * `DurableFileRefusedError` when the file can't be opened or is a newer build's: the first identity may still be there.
 */
export function getDurableMachineId(path: string): string {
  const owner = createTambDurableFileOwner({ log: reportDesktopDurableFileLine });
  const file = openDurableFileSync(path, { parse: parseMachineId, owner });
  const stored = file.read();
  if (stored.kind === 'ok') return stored.value;
  if (stored.kind === 'damaged' && stored.damage.copyPath !== null) file.discard();
  const machineId = randomUUID();
  file.write(`${JSON.stringify({ version: VERSION, machineId })}\n`);
  return machineId;
}

function parseMachineId(text: string): ParsedDurableFile<string> {
  const stored: unknown = JSON.parse(text);
  if (!isUnknownRecord(stored) || typeof stored.version !== 'number')
    throw new TypeError('no versioned record');
  if (stored.version !== VERSION) return { kind: 'unsupported-version', version: stored.version };
  if (typeof stored.machineId !== 'string' || stored.machineId === '') throw new TypeError('no machine id');
  return { kind: 'ok', value: stored.machineId };
}
