import { mkdirSync, readFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { attemptSync } from '../../../foundation/attemptSync.ts';
import { writeFileAtomicSync } from '../../../foundation/durable/atomicWrite.ts';
import { openDurableFileSync, type ParsedDurableFile } from '../../../foundation/durable/durableFile.ts';
import { reportDesktopDurableFileLine } from '../../../foundation/durable/fileWarnings.ts';
import { createTambDurableFileOwner } from '../../../foundation/durable/fileOwner.ts';
import { parseJsonOrUndefined } from '../../../foundation/validate/json.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import {
  type LocalExecDaemonDiscovery,
  parseLocalExecDaemonDiscovery,
} from '../../../contracts/daemon/discoveryRecord.ts';

/** Null for a record that is missing or can't be read. */
export function readDiscovery(path: string): LocalExecDaemonDiscovery | null {
  const text = attemptSync(() => readFileSync(path, 'utf8'));
  return text.ok ? parseLocalExecDaemonDiscovery(parseJsonOrUndefined(text.value)) : null;
}

/** Grows each time an account leaves, so that a daemon of the last one can be told from the next one's. */
export function openAccountGeneration(path: string) {
  const owner = createTambDurableFileOwner({ log: reportDesktopDurableFileLine });
  const file = openDurableFileSync(path, { parse: parseGeneration, owner });
  const read = () => {
    const stored = file.read();
    // The copy of a damaged file is of no use to anybody: the next number is as good.
    if (stored.kind === 'damaged' && stored.damage.copyPath !== null) file.discard();
    return stored.kind === 'ok' ? stored.value : 0;
  };
  return {
    read,
    advance() {
      mkdirSync(dirname(path), { recursive: true });
      file.write(JSON.stringify({ generation: read() + 1 }));
    },
  };
}

function parseGeneration(text: string): ParsedDurableFile<number> {
  const stored: unknown = JSON.parse(text);
  const generation = isUnknownRecord(stored) ? stored.generation : undefined;
  if (!Number.isInteger(generation) || (generation as number) < 0)
    throw new TypeError('no account generation');
  return { kind: 'ok', value: generation as number };
}

export const writeAccountRetireMarker = (path: string, nowMs: number): void =>
  writeFileAtomicSync(path, JSON.stringify({ at: nowMs }), { mode: 0o600 });
