import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { plainLine, textOfLine } from './tokenizers/plainTokenizer.ts';
import type { CodeLine, TokenizedCode } from './tokenizers/tokenizer.ts';

/**
 * The lines of a block whose colours arrive later than its text. They always spell the newest code. A line keeps
 * its tokens, and its identity, until better ones arrive: nothing flickers, and finished rows aren't drawn again.
 */
export interface ShownLines {
  /** Lines end in LF. `tokens` are those of exactly this code, where they are known. */
  follow(code: string, tokens?: TokenizedCode): TokenizedCode;
  /** Takes those of the lines that still fit the code, and tells whether anything changed. */
  colour(from: number, lines: TokenizedCode): boolean;
}

/** Added text most likely goes on in the colour before it, unless a new word of code begins. */
function extended(line: CodeLine, added: string): CodeLine {
  const last = line.at(-1);
  if (added === '' || !last) return line;
  const isProse = /comment|string/.test(last.color ?? '') && !/.["'`]\s*$/.test(last.content);
  const inherits = last.color === undefined || isProse || (/\w$/.test(last.content) && /^\w+$/.test(added));
  if (inherits) return line.with(-1, { ...last, content: last.content + added });
  return [...line, { content: added, col: last.col + last.content.length }];
}

/** The line's tokens for this text, if the text begins as the line does. */
function fitted(line: CodeLine | undefined, text: string): CodeLine | null {
  if (!line) return null;
  const known = textOfLine(line);
  return text.startsWith(known) ? extended(line, text.slice(known.length)) : null;
}

export function createShownLines(): ShownLines {
  let shownCode = '';
  let shown: TokenizedCode = [plainLine('')];

  function linesOf(code: string): TokenizedCode {
    if (!code.startsWith(shownCode))
      return code.split('\n').map((text, index) => fitted(shown[index], text) ?? plainLine(text));
    const [added = '', ...further] = code.slice(shownCode.length).split('\n');
    return shown.with(-1, extended(shown.at(-1) ?? [], added)).concat(further.map(plainLine));
  }

  return {
    follow(code, tokens) {
      if (code !== shownCode) shown = tokens ?? linesOf(code);
      else if (tokens) shown = tokens;
      shownCode = code;
      return shown;
    },
    colour(from, lines) {
      let next: CodeLine[] | undefined;
      for (const [offset, line] of lines.entries()) {
        const current = shown[from + offset];
        const coloured = current && fitted(line, textOfLine(current));
        if (!coloured || structuralEquals(coloured, current)) continue;
        next ??= [...shown];
        next[from + offset] = coloured;
      }
      shown = next ?? shown;
      return next !== undefined;
    },
  };
}
