// A long text is drawn in blocks, and the browser lays out only those near the view. The widest line is always laid
// out, so that the text has its full width from the start.

/** Lines in a group. */
const GROUP_LINES = 200;

/** Tabs, marks that take no room, and letters that may take the room of two. */
const COUNTED = /[\t\u1100-\uffff]|\p{M}/u;
const TAB_COLUMNS = 8;

export interface WidestLine {
  lineIndex: number;
  start: number;
  /** After its line feed. */
  end: number;
  columns: number;
}

export interface TextLineScan {
  lineTotal: number;
  groupStarts: readonly number[];
  /** One or two, in the order of the text. */
  widestLines: readonly WidestLine[];
}

export interface TextBlock {
  text: string;
  lineCount: number;
  isWidestLine: boolean;
}

/** The width of East Asian letters depends on the font, so they are counted once as one column and once as two. */
function columnsOf(text: string, start: number, end: number, wideColumns: 1 | 2): number {
  let columns = 0;
  for (let at = start; at < end; at++) {
    const unit = text.charCodeAt(at);
    if (unit === 9) columns += TAB_COLUMNS - (columns % TAB_COLUMNS);
    else if ((unit >= 0x300 && unit <= 0x36f) || (unit >= 0xdc00 && unit <= 0xdfff)) continue;
    else columns += unit >= 0x1100 ? wideColumns : 1;
  }
  return columns;
}

function scanTextLines(text: string): TextLineScan {
  const isCounted = COUNTED.test(text);
  const groupStarts: number[] = [];
  const widest: [WidestLine | null, WidestLine | null] = [null, null];
  let lineIndex = 0;
  for (let start = 0; start < text.length; lineIndex++) {
    if (lineIndex % GROUP_LINES === 0) groupStarts.push(start);
    const lineFeed = text.indexOf('\n', start);
    const contentEnd = lineFeed === -1 ? text.length : lineFeed;
    const end = lineFeed === -1 ? text.length : lineFeed + 1;
    for (const measure of [0, 1] as const) {
      const columns = isCounted
        ? columnsOf(text, start, contentEnd, measure === 0 ? 1 : 2)
        : contentEnd - start;
      if (columns > (widest[measure]?.columns ?? -1)) widest[measure] = { lineIndex, start, end, columns };
    }
    start = end;
  }
  const [one, other] = widest;
  const widestLines = [one, other?.lineIndex === one?.lineIndex ? null : other]
    .filter((line) => line !== null)
    .toSorted((a, b) => a.start - b.start);
  return { lineTotal: lineIndex, groupStarts, widestLines };
}

export function buildTextBlocks(text: string): TextBlock[] {
  const { lineTotal, groupStarts, widestLines } = scanTextLines(text);
  const blocks: TextBlock[] = [];
  groupStarts.forEach((groupStart, group) => {
    const groupEnd = groupStarts[group + 1] ?? text.length;
    const lastLine = Math.min((group + 1) * GROUP_LINES, lineTotal);
    let [start, line] = [groupStart, group * GROUP_LINES];
    const emit = (end: number, endLine: number, isWidestLine: boolean) => {
      if (endLine > line)
        blocks.push({ text: text.slice(start, end), lineCount: endLine - line, isWidestLine });
      [start, line] = [end, endLine];
    };
    for (const widest of widestLines) {
      if (widest.start < groupStart || widest.start >= groupEnd) continue;
      emit(widest.start, widest.lineIndex, false);
      emit(widest.end, widest.lineIndex + 1, true);
    }
    emit(groupEnd, lastLine, false);
  });
  return blocks;
}
