/** What one character needs to know of those before it on its line. */
export interface ColumnStepping {
  joinsNext: boolean;
  /** The width of the character last stepped over. */
  stepColumns: number;
  lastWasNarrow: boolean;
  flagIsOpen: boolean;
}

const JOINER = 0x200d;
const EMOJI_SELECTOR = 0xfe0f;
const KEYCAP = 0x20e3;
/** First code point of the scripts whose characters are mostly as wide as high. */
const FIRST_WIDE = 0x2e80;
const EMOJI_COLUMNS = 3;

export const createColumnStepping = (): ColumnStepping => ({
  joinsNext: false,
  stepColumns: 0,
  lastWasNarrow: false,
  flagIsOpen: false,
});

/** Steps over one character, and answers how many code units it has. */
export function stepColumns(text: string, index: number, state: ColumnStepping): 1 | 2 {
  const code = text.codePointAt(index) ?? 0;
  if (code === JOINER) {
    state.joinsNext = true;
    state.stepColumns = 0;
    return 1;
  }
  if ((code >= 0xfe00 && code <= EMOJI_SELECTOR) || code === KEYCAP) {
    state.stepColumns = state.lastWasNarrow && (code === EMOJI_SELECTOR || code === KEYCAP) ? 2 : 0;
    state.lastWasNarrow = false;
    return 1;
  }
  const isJoined = state.joinsNext;
  state.joinsNext = false;
  if (code > 0xffff) {
    const isRegional = code >= 0x1f1e6 && code <= 0x1f1ff;
    const closesFlag = isRegional && state.flagIsOpen;
    const isSkinToneOrTag = (code >= 0x1f3fb && code <= 0x1f3ff) || (code >= 0xe0020 && code <= 0xe007f);
    state.flagIsOpen = isRegional && !closesFlag;
    state.stepColumns = isJoined || closesFlag || isSkinToneOrTag ? 0 : EMOJI_COLUMNS;
    state.lastWasNarrow = false;
    return 2;
  }
  const columns = code >= FIRST_WIDE ? 2 : 1;
  state.flagIsOpen = false;
  state.stepColumns = isJoined ? 0 : columns;
  state.lastWasNarrow = state.stepColumns === 1;
  return 1;
}

export function columnsOf(text: string): number {
  const state = createColumnStepping();
  let columns = 0;
  for (let index = 0; index < text.length; columns += state.stepColumns)
    index += stepColumns(text, index, state);
  return columns;
}

/** The mean width of a character of prose. */
export const COLUMN_PITCH_PX = 7;
/** The columns of a line of prose at full width. */
export const FULL_COLUMNS = 80;

/** How many lines one line of markdown wraps to, given so many of the full columns. A heading's level is from 1 to 6. */
export type LineCounter = (line: string, columns: number, headingLevel?: number) => number;

/** For as long as no font can be measured. */
export const countLinesByColumns: LineCounter = (line, columns) =>
  Math.max(1, Math.ceil(columnsOf(line) / columns));
