import { statSync } from 'node:fs';
import { attemptSync } from '../../foundation/attemptSync.ts';
import type { ParsedDurableFile } from '../../foundation/durable/durableFile.ts';
import { withFileNamedFailures } from '../../foundation/durable/fileNamedFailures.ts';
import { openReportedFile } from '../../foundation/durable/reportedFile.ts';
import { isUnknownRecord, textEntriesOf } from '../../foundation/validate/records.ts';

/** Names and what is stored under them. Values are sealed, so a copy of the file gives nothing away. */
export type SecretEntries = Readonly<Record<string, string>>;

export interface SecretRecordFile {
  /** Null while nobody can tell what the file holds. It is then never written, since that would lose it. */
  read(): SecretEntries | null;
  write(entries: SecretEntries): void;
}

const VERSION = 1;
const FILE_NAME = 'secrets.json';

export function openSecretRecordFile(path: string): SecretRecordFile {
  const opened = openReportedFile(path, { area: 'secret-store', parse: parseSecretRecord });
  const file = withFileNamedFailures(opened.file, FILE_NAME);
  let known: { stamp: string; entries: SecretEntries } | null = null;

  return {
    read() {
      // Every request asks for its credentials, which means hundreds of reads in a start alone.
      const stamp = stampOf(path);
      if (known && known.stamp === stamp) return known.entries;
      const result = file.read();
      known = stamp !== null && result.kind === 'ok' ? { stamp, entries: result.value } : null;
      if (result.kind === 'ok') return result.value;
      const isLost = result.kind === 'damaged' && result.damage.copyPath !== null;
      return result.kind === 'absent' || isLost ? {} : null;
    },
    write(entries) {
      known = null;
      // If a damaged file were kept for good, nobody could sign in again. A copy of it is kept.
      if (file.read().kind === 'damaged') file.discard();
      try {
        file.write(`${JSON.stringify({ version: VERSION, ...entries }, null, 2)}\n`);
      } catch (failure) {
        opened.owner.onWriteFailed(path, failure);
        throw failure;
      }
    },
  };
}

/** Differs after each change of the file. Null for a file that can't be examined. */
function stampOf(path: string): string | null {
  const looked = attemptSync(() => statSync(path, { bigint: true }));
  return looked.ok
    ? [looked.value.ino, looked.value.size, looked.value.mtimeNs, looked.value.ctimeNs].join()
    : null;
}

/** Throws on a damaged text. A file without a version is an old one of the same form. */
function parseSecretRecord(text: string): ParsedDurableFile<SecretEntries> {
  const stored: unknown = JSON.parse(text);
  if (!isUnknownRecord(stored)) throw new TypeError(`${FILE_NAME} is not a record`);
  const { version = VERSION, ...members } = stored;
  if (typeof version !== 'number') throw new TypeError(`${FILE_NAME} version is not a number`);
  if (version !== VERSION) return { kind: 'unsupported-version', version };
  return { kind: 'ok', value: textEntriesOf(members) };
}
