import { readFile } from 'node:fs/promises';
import type { Point } from '../../../desktop-runtime/contract/values.ts';
import { writeFileAtomic } from '../../../foundation/durable/atomicWrite.ts';
import { isMissingPathError } from '../../../foundation/errors/errorCause.ts';
import { errorLogTag } from '../../../foundation/errors/errorText.ts';
import { number } from '../../../foundation/validate/namedValidators.ts';
import { rpcLiteral, rpcObject } from '../../../foundation/validate/rpcValidator.ts';
import type { CrashReporter } from '../../../main-core/crashReporter.ts';

/** Where the user has put the panel. Its faults never stop it. */
export interface PanelPositionStore {
  load(): Promise<Point | null>;
  save(point: Point): Promise<void>;
}

const stored = rpcObject({ version: rpcLiteral(1), x: number, y: number });

export function createPanelPositionStore(
  path: string,
  crashReports: Pick<CrashReporter, 'captureMessage'>,
): PanelPositionStore {
  const report = (operation: 'read' | 'parse' | 'write', tag: string) =>
    crashReports.captureMessage(`tamb desktop-mount position ${operation} failed: ${tag}`, { level: 'warn' });
  return {
    async load() {
      let text: string;
      try {
        text = await readFile(path, 'utf8');
      } catch (error) {
        if (!isMissingPathError(error)) report('read', errorLogTag(error));
        return null;
      }
      try {
        const checked = stored.check(JSON.parse(text), []);
        if (checked.ok) return { x: checked.value.x, y: checked.value.y };
        report('parse', 'schema validation failed');
      } catch (error) {
        report('parse', errorLogTag(error));
      }
      return null;
    },
    async save({ x, y }) {
      try {
        await writeFileAtomic(path, JSON.stringify({ version: 1, x, y }), { mode: 0o600 });
      } catch (error) {
        report('write', errorLogTag(error));
      }
    },
  };
}
