import { readFile } from 'node:fs/promises';
import { writeFileAtomic } from '../../foundation/durable/atomicWrite.ts';
import { removeLeftovers } from '../../foundation/durable/leftovers.ts';
import { isMissingPathError } from '../../foundation/errors/errorCause.ts';
import { errorLogTag } from '../../foundation/errors/errorText.ts';
import type { RpcValidator } from '../../foundation/validate/rpcValidator.ts';
import type { CrashReporter } from '../../main-core/crashReporter.ts';

export interface RecordFile<T> {
  /** Null when there is none, or none that can be read. */
  load(): Promise<T | null>;
  /** Answers whether it is saved. If not, the file is as it was. */
  save(record: T): Promise<boolean>;
}

/** A small record that the app can do without. Its faults are reported under `name`, and stop nothing. */
export function createRecordFile<T>(
  path: string,
  {
    name,
    record,
    crashReports,
  }: { name: string; record: RpcValidator<T>; crashReports: Pick<CrashReporter, 'captureMessage'> },
): RecordFile<T> {
  const report = (operation: 'read' | 'parse' | 'write', tag: string) =>
    crashReports.captureMessage(`tamb ${name} ${operation} failed: ${tag}`, { level: 'warn' });
  return {
    async load() {
      removeLeftovers(path, Date.now());
      let text: string;
      try {
        text = await readFile(path, 'utf8');
      } catch (error) {
        if (!isMissingPathError(error)) report('read', errorLogTag(error));
        return null;
      }
      try {
        const checked = record.check(JSON.parse(text), []);
        if (checked.ok) return checked.value;
        report('parse', 'schema validation failed');
      } catch (error) {
        report('parse', errorLogTag(error));
      }
      return null;
    },
    async save(saved) {
      try {
        await writeFileAtomic(path, JSON.stringify(saved), { mode: 0o600 });
        return true;
      } catch (error) {
        report('write', errorLogTag(error));
        return false;
      }
    },
  };
}
