import type { CellObject, Range } from '@e965/xlsx';
import { attemptSync } from '../../../foundation/attemptSync.ts';
import { lazy } from '../../../foundation/lazy.ts';
import { decodeText } from '../../../foundation/model/files/decodeText.ts';
import { localeNumberSymbols } from '../../../foundation/model/payments/localeNumbers.ts';
import { unpackZip } from '../unpacking/unpackZip.ts';
import { delimiterOf, isDelimitedName, readDelimited } from './delimited.ts';

export interface Sheet {
  name: string;
  rows: string[][];
  /** Each row's number in the file. Absent when no blank rows are left out. */
  rowNumbers?: number[];
  totalRows: number;
}

/** Columns beyond these aren't shown. */
export const COLUMN_LIMIT = 500;

/** Rows beyond these aren't read. */
export const ROW_LIMIT = 100_001;

const loadReader = lazy(() => import('@e965/xlsx'));

type Lines = readonly (readonly CellObject[] | undefined)[];

/** Where the cells really are. What a file says of its own size is often wrong. */
function rangeOfCells(lines: Lines): Range | null {
  const range = { s: { r: 0, c: Infinity }, e: { r: -1, c: -1 } };
  lines.forEach((cells, row) => {
    const first = cells?.findIndex(Boolean) ?? -1;
    if (!cells || first === -1) return;
    range.s.c = Math.min(range.s.c, first);
    range.e = { r: row, c: Math.max(range.e.c, cells.length - 1) };
  });
  return range.e.r === -1 ? null : range;
}

/** The library leaves errors blank, unless they are texts. */
function showErrors(lines: Lines): void {
  for (const cells of lines)
    cells?.forEach((cell) => {
      if (cell.t === 'e') Object.assign(cell, { t: 's', v: cell.w });
    });
}

type Format = (code: string, value: unknown) => string;

/** Texts, escaped characters and colours within a format, and a date's dots. */
const DOTS_OF_DATES = /"[^"]*"|\\.|\[[^\]]*\]|(?<=[dmy])\.(?!0)/gi;

/**
 * Many programs use date formats such as “dd.mm.yyyy”, whose dots the library takes for parts of a second. Some formats
 * it doesn't know at all, and one such cell mustn't make the whole workbook fail.
 */
function showDottedDates(lines: Lines, format: Format): void {
  for (const cells of lines)
    cells?.forEach((cell) => {
      if (cell.t !== 'n' || typeof cell.z !== 'string' || !cell.z.includes('.')) return;
      const code = cell.z.replace(DOTS_OF_DATES, (part) => (part === '.' ? '\\.' : part));
      const shown = code === cell.z ? null : attemptSync(() => format(code, cell.v));
      if (shown?.ok) cell.w = shown.value;
    });
}

/** The date format that a workbook leaves to the user's system: "m/d/yyyy" in the USA, "dd.mm.yyyy" in Germany. */
const dayFormatOf = (locale: string): string =>
  new Intl.DateTimeFormat(locale, { dateStyle: 'short', calendar: 'gregory', timeZone: 'UTC' })
    .formatToParts(Date.UTC(2006, 0, 2))
    .map(({ type, value }) => {
      if (type === 'year') return 'yyyy';
      return type === 'month' || type === 'day' ? type.charAt(0).repeat(value.length) : `"${value}"`;
    })
    .join('');

/** Marks that are the same for every reader, such as the points of an identity number: "000\\.000\\.000-00". */
const WRITTEN_MARKS = /[0#?](?:\\[.,]|"[.,]")[0#?]/;

/**
 * The library writes numbers and dates as Americans do, and a German takes "1,234" for little more than one. Days
 * without a time are already right, by `dateNF`.
 */
function showLocally(lines: Lines, locale: string, isDate: (code: string) => boolean, format: Format): void {
  const { decimal, group } = localeNumberSymbols(`${locale}-u-nu-latn`);
  const isAmerican = decimal === '.' && group === ',';
  const dayAndTime = `${dayFormatOf(locale)} h:mm`;
  for (const cells of lines)
    cells?.forEach((cell) => {
      if (cell.t !== 'n' || !cell.w) return;
      if (cell.z === 'm/d/yy h:mm') cell.w = format(dayAndTime, cell.v);
      else if (!isAmerican && !isDate(String(cell.z)) && !WRITTEN_MARKS.test(String(cell.z)))
        cell.w = cell.w.replaceAll(/(?<=\d)[.,](?=\d)/g, (mark) => (mark === '.' ? decimal : group));
    });
}

/** `General` for cells without a format, `@` for columns of texts. */
const PLAIN_FORMATS = new Set<unknown>(['General', '@']);

/**
 * The library rounds numbers of twelve digits and more, as a narrow column would. Those are article and order numbers,
 * and nothing else here shows them whole.
 */
function showWholeNumbers(lines: Lines): void {
  for (const cells of lines)
    cells?.forEach((cell) => {
      if (cell.t === 'n' && PLAIN_FORMATS.has(cell.z) && Number.isSafeInteger(cell.v))
        cell.w = String(cell.v);
    });
}

/** With `isLast`, rows beyond the limit count only if they are there, whatever the file claims. */
export type SheetReader = (rowLimit: number, isLast?: boolean) => Sheet[];

/** After this many blank rows beyond the last one read, the sheet counts as over. */
const ROWS_AHEAD = 100;

/** Prepares the file once, since its first rows are wanted before the rest. */
export async function openSpreadsheet(
  bytes: Uint8Array,
  name: string,
  locale = 'en-US',
): Promise<SheetReader> {
  if (isDelimitedName(name)) {
    const text = decodeText(bytes);
    const delimiter = delimiterOf(text, name);
    return (rowLimit) => [{ name: 'Sheet 1', ...readDelimited(text, delimiter, rowLimit, COLUMN_LIMIT) }];
  }
  const [{ read, utils, SSF }, unpacked] = await Promise.all([loadReader(), unpackZip(bytes)]);
  return (rowLimit, isLast = false) => {
    const workbook = read(unpacked, {
      type: 'array',
      dense: true,
      cellFormula: false,
      cellHTML: false,
      cellNF: true,
      dateNF: dayFormatOf(locale),
      sheetRows: rowLimit + ROWS_AHEAD,
    });
    const date1904 = workbook.Workbook?.WBProps?.date1904 ?? false;
    return workbook.SheetNames.map((sheetName) => {
      const sheet = workbook.Sheets[sheetName];
      const lines = sheet?.['!data'] ?? [];
      // A chart's own sheet has its numbers elsewhere.
      const chartRange = sheet?.['!type'] === 'chart' && sheet['!ref'];
      const range = chartRange ? utils.decode_range(chartRange) : rangeOfCells(lines);
      if (!sheet || !range) return { name: sheetName, rows: [], totalRows: 0 };
      showErrors(lines);
      showWholeNumbers(lines);
      const format: Format = (code, value) => SSF.format(code, value, { date1904 });
      showDottedDates(lines, format);
      // Sheets from LibreOffice hold the texts that their authors saw.
      if (!workbook.bookType?.endsWith('ods')) showLocally(lines, locale, SSF.is_date, format);
      range.e.r = Math.min(range.e.r, rowLimit - 1);
      range.e.c = Math.min(range.e.c, range.s.c + COLUMN_LIMIT - 1);
      const cells: (string | null)[][] = utils.sheet_to_json(sheet, {
        header: 1,
        raw: false,
        defval: '',
        blankrows: true,
        range,
      });
      const filled = cells.flatMap((row, index) => (row.some(Boolean) ? [index] : []));
      const rows = filled.map((index) => cells[index]!.map((cell) => cell ?? ''));
      const rowNumbers = filled.map((index) => range.s.r + index + 1);
      const claimed: unknown = sheet['!fullref'];
      const claimedRows = typeof claimed === 'string' ? utils.decode_range(claimed).e.r + 1 : 0;
      const isCut = lines.length > rowLimit || (!isLast && claimedRows > rowLimit);
      const totalRows = isCut ? Math.max(claimedRows, lines.length) : rows.length;
      return { name: sheetName, rows, rowNumbers, totalRows };
    });
  };
}

export const readSpreadsheetSheets = async (
  bytes: Uint8Array,
  name: string,
  rowLimit: number,
): Promise<Sheet[]> => (await openSpreadsheet(bytes, name))(rowLimit);
