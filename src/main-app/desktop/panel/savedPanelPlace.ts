import type { Point } from '../../../desktop-runtime/contract/values.ts';
import { number } from '../../../foundation/validate/namedValidators.ts';
import { rpcLiteral, rpcObject } from '../../../foundation/validate/rpcValidator.ts';
import type { CrashReporter } from '../../../main-core/crashReporter.ts';
import { createRecordFile } from '../recordFile.ts';

/** Where the user has put the panel. A fault of this store never stops the panel. */
export interface PanelPositionStore {
  load(): Promise<Point | null>;
  save(point: Point): Promise<void>;
}

const record = rpcObject({ version: rpcLiteral(1), x: number, y: number });

export function createPanelPositionStore(
  path: string,
  crashReports: Pick<CrashReporter, 'captureMessage'>,
): PanelPositionStore {
  const file = createRecordFile(path, { name: 'desktop-mount position', record, crashReports });
  return {
    async load() {
      const saved = await file.load();
      return saved && { x: saved.x, y: saved.y };
    },
    async save({ x, y }) {
      await file.save({ version: 1, x, y });
    },
  };
}
