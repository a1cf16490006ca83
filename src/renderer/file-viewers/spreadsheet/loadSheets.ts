import { createWorkerJob, type WorkerJob } from '../unpacking/workerJob.ts';
import type { SheetReply, SheetRequest } from './readInSteps.ts';
import type { Sheet } from './readSheets.ts';

export type SheetLoad =
  | { kind: 'loading' | 'failed' | 'too-large' }
  | {
      kind: 'ready';
      sheets: readonly Sheet[];
      /** Grows when rows are added to the sheets' own lists, which are changed in place. */
      rowsRead: number;
      isWhole: boolean;
    };

const startWorker = () => new Worker(new URL('./sheetWorker.ts', import.meta.url), { type: 'module' });

function take(load: SheetLoad, reply: SheetReply): SheetLoad {
  if (reply.kind === 'sheets') return { kind: 'ready', sheets: reply.sheets, rowsRead: 0, isWhole: false };
  if (reply.kind !== 'rows' && reply.kind !== 'done') return { kind: reply.kind };
  if (load.kind !== 'ready') return load;
  if (reply.kind === 'done') {
    // The new lists show the views that the sheets are complete.
    const sheets = load.sheets.map((sheet, index) => ({
      ...sheet,
      rows: [...sheet.rows],
      ...(sheet.rowNumbers && { rowNumbers: [...sheet.rowNumbers] }),
      totalRows: reply.totals[index] ?? sheet.totalRows,
    }));
    return { ...load, sheets, isWhole: true };
  }
  const sheet = load.sheets[reply.sheetIndex];
  for (const row of reply.rows) sheet?.rows.push(row);
  for (const number of reply.rowNumbers ?? []) sheet?.rowNumbers?.push(number);
  return { ...load, rowsRead: load.rowsRead + reply.rows.length };
}

export const loadSheets = (request: SheetRequest): WorkerJob<SheetLoad, SheetRequest> =>
  createWorkerJob<SheetLoad, SheetReply, SheetRequest>({
    startWorker,
    request,
    initial: { kind: 'loading' },
    failed: { kind: 'failed' },
    take,
    isAnswered: (load) => load.kind !== 'loading' && (load.kind !== 'ready' || load.isWhole),
  });
