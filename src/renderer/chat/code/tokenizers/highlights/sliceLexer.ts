import { plainLine } from '../plainTokenizer.ts';
import type { CodeLine } from '../tokenizer.ts';

const MOST_SLICE_CHARACTERS = 200_000;

/** Lexes the slices of one code in order, and carries its state from one to the next. */
export interface Lexer {
  /** The last line of a slice that reaches the end may still grow, so a further slice starts with it again. */
  lex(slice: string, reachesEnd: boolean): CodeLine[];
}

export interface SliceLexing {
  sourceLines: readonly string[];
  /** The tokens of the first source lines. */
  lines: CodeLine[];
  lexer: Lexer;
}

/** The index behind the lines that fit into one slice. The first line always counts as fitting. */
export function sliceEnd(sourceLines: readonly string[], from: number, mostCharacters: number): number {
  let end = from + 1;
  let length = sourceLines[from]?.length ?? 0;
  for (let line; (line = sourceLines[end]) !== undefined; end++) {
    length += 1 + line.length;
    if (length > mostCharacters) break;
  }
  return end;
}

export function lexNextSlice({ sourceLines, lines, lexer }: SliceLexing): void {
  const end = sliceEnd(sourceLines, lines.length, MOST_SLICE_CHARACTERS);
  const slice = sourceLines.slice(lines.length, end).join('\n');
  if (slice.length > MOST_SLICE_CHARACTERS) lines.push(plainLine(slice));
  else for (const line of lexer.lex(slice, end === sourceLines.length)) lines.push(line);
}
