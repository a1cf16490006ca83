export interface SheetColumn {
  widthPx: number;
  isNumeric: boolean;
}

export interface SheetLayout {
  columnCount: number;
  columns: readonly SheetColumn[];
  /** Counted from the end of the row headers. */
  columnStartsPx: readonly number[];
  /** The width of the row headers. */
  indexWidthPx: number;
  /** For `grid-template-columns`. */
  template: string;
}

export const ROW_PX = 32;
const CHARACTER_PX = 7.5;
/** The width of a digit. Numbers are measured exactly, since one that is cut off would be misread. */
const FIGURE_PX = 8.2;
const CELL_PADDING_PX = 22;
const NARROWEST_PX = 64;
const WIDEST_PX = 360;
const NARROWEST_INDEX_PX = 44;
const DIGIT_PX = 7;

/** Matches amounts and percentages too. */
const NUMBER =
  /^[-+−(]?\s*(?:[$€£¥]|[A-Z]{3}\s)?\s*\d[\d.,'’\s]*(?:[eE][-+]?\d+)?\s*(?:%|[$€£¥]|[A-Z]{3})?\)?$/;
const MOST_NUMBER_CHARACTERS = 40;

const isNumberText = (text: string) => text.length <= MOST_NUMBER_CHARACTERS && NUMBER.test(text);

function measureSheetColumns(
  header: readonly string[],
  rows: readonly (readonly string[])[],
  columnCount: number,
): SheetColumn[] {
  const found = Array.from({ length: columnCount }, (_, column) => ({
    longest: header[column]?.length ?? 0,
    isFilled: false,
    hasText: false,
  }));
  for (const row of rows)
    for (let column = 0; column < Math.min(row.length, columnCount); column++) {
      const cell = row[column]!;
      if (cell === '') continue;
      const known = found[column]!;
      known.isFilled = true;
      known.hasText ||= !isNumberText(cell);
      if (cell.length > known.longest) known.longest = cell.length;
    }
  return found.map(({ longest, isFilled, hasText }) => {
    const isNumeric = isFilled && !hasText;
    const textPx = Math.ceil(longest * (isNumeric ? FIGURE_PX : CHARACTER_PX));
    return {
      widthPx: Math.min(WIDEST_PX, Math.max(NARROWEST_PX, textPx + CELL_PADDING_PX)),
      isNumeric,
    };
  });
}

export function layoutSheetGrid(
  header: readonly string[],
  rows: readonly (readonly string[])[],
  columnLimit: number,
  lastNumber = rows.length + 1,
): SheetLayout {
  const longest = rows.reduce((most, { length }) => Math.max(most, length), header.length);
  const columnCount = Math.min(longest, columnLimit);
  const columns = measureSheetColumns(header, rows, columnCount);
  let widthPx = 0;
  const columnStartsPx = columns.map((column) => (widthPx += column.widthPx) - column.widthPx);
  const digits = String(lastNumber).length;
  const indexWidthPx = Math.max(NARROWEST_INDEX_PX, digits * DIGIT_PX + 16);
  const template = [indexWidthPx, ...columns.map((column) => column.widthPx)]
    .map((px) => `${px}px`)
    .join(' ');
  return { columnCount, columns, columnStartsPx, indexWidthPx, template };
}
