import { lazy } from '../../../foundation/lazy.ts';
import { unpackZip } from '../unpacking/unpackZip.ts';
import { delimiterOf, isDelimitedName, readDelimited } from './delimited.ts';

export interface Sheet {
  name: string;
  rows: string[][];
  totalRows: number;
}

/** Columns beyond these aren't shown. */
export const COLUMN_LIMIT = 500;

/** Rows beyond these aren't read. */
export const ROW_LIMIT = 100_001;

const loadReader = lazy(() => import('@e965/xlsx'));

export type SheetReader = (rowLimit: number) => Sheet[];

/** Prepares the file once, since its first rows are wanted before the rest. */
export async function openSpreadsheet(bytes: Uint8Array, name: string): Promise<SheetReader> {
  if (isDelimitedName(name)) {
    const text = new TextDecoder().decode(bytes);
    const delimiter = delimiterOf(text, name);
    return (rowLimit) => [{ name: 'Sheet 1', ...readDelimited(text, delimiter, rowLimit, COLUMN_LIMIT) }];
  }
  const [{ read, utils }, unpacked] = await Promise.all([loadReader(), unpackZip(bytes)]);
  return (rowLimit) => {
    const workbook = read(unpacked, {
      type: 'array',
      dense: true,
      cellFormula: false,
      cellHTML: false,
      sheetRows: rowLimit,
    });
    return workbook.SheetNames.map((sheetName) => {
      const sheet = workbook.Sheets[sheetName];
      if (!sheet?.['!ref']) return { name: sheetName, rows: [], totalRows: 0 };
      const range = utils.decode_range(sheet['!ref']);
      range.e.c = Math.min(range.e.c, range.s.c + COLUMN_LIMIT - 1);
      const cells: (string | null)[][] = utils.sheet_to_json(sheet, {
        header: 1,
        raw: false,
        defval: '',
        blankrows: false,
        range,
      });
      const rows = cells.map((row) => row.map((cell) => cell ?? ''));
      const whole: unknown = sheet['!fullref'];
      const isCut = typeof whole === 'string' && whole !== sheet['!ref'];
      return { name: sheetName, rows, totalRows: isCut ? utils.decode_range(whole).e.r + 1 : rows.length };
    });
  };
}

export const readSpreadsheetSheets = async (
  bytes: Uint8Array,
  name: string,
  rowLimit: number,
): Promise<Sheet[]> => (await openSpreadsheet(bytes, name))(rowLimit);
