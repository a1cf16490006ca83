import { COLUMN_LIMIT, openSpreadsheet, ROW_LIMIT, type Sheet } from './readSheets.ts';

export interface SheetRequest {
  bytes: Uint8Array;
  name: string;
  /** Decides how numbers and dates are shown. */
  locale: string;
}

export type SheetReply =
  | { kind: 'sheets'; sheets: Sheet[] }
  | ({ kind: 'rows'; sheetIndex: number } & Pick<Sheet, 'rows' | 'rowNumbers'>)
  /** Says how many rows each sheet has. */
  | { kind: 'done'; totals: number[] }
  | { kind: 'failed' | 'too-large' };

/** Enough to fill a view, and quickly read. */
const FIRST_ROWS = 200;
const MOST_CELLS = 4_000_000;
/** Small, so that taking them over is a short task for the page. */
const ROWS_AT_ONCE = 1000;

const partOf = ({ rows, rowNumbers }: Sheet, from: number, to: number) => ({
  rows: rows.slice(from, to),
  ...(rowNumbers && { rowNumbers: rowNumbers.slice(from, to) }),
});

/** The first filled column of the first row. It moves when a later row uses a column further left. */
const startOf = (sheet?: Sheet) => sheet?.rows[0]?.findIndex(Boolean);

export async function readInSteps(
  { bytes, name, locale }: SheetRequest,
  reply: (message: SheetReply) => void,
): Promise<void> {
  const readSheets = await openSpreadsheet(bytes, name, locale);
  let first = readSheets(FIRST_ROWS);
  reply({ kind: 'sheets', sheets: first });
  const finish = (sheets: readonly Sheet[]) =>
    reply({ kind: 'done', totals: sheets.map(({ totalRows }) => totalRows) });
  if (first.every(({ rows, totalRows }) => rows.length === totalRows)) return finish(first);

  const columns = Math.min(COLUMN_LIMIT, Math.max(1, ...first.map(({ rows }) => rows[0]?.length ?? 0)));
  const whole = readSheets(Math.min(ROW_LIMIT, Math.floor(MOST_CELLS / columns / first.length)), true);
  if (whole.some((sheet, index) => startOf(sheet) !== startOf(first[index]))) {
    first = whole.map((sheet) => ({ ...sheet, ...partOf(sheet, 0, FIRST_ROWS) }));
    reply({ kind: 'sheets', sheets: first });
  }
  whole.forEach((sheet, sheetIndex) => {
    for (let from = first[sheetIndex]?.rows.length ?? 0; from < sheet.rows.length; from += ROWS_AT_ONCE)
      reply({ kind: 'rows', sheetIndex, ...partOf(sheet, from, from + ROWS_AT_ONCE) });
  });
  finish(whole);
}
