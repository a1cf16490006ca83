import { type LexedLine, paintLine } from '../categories.ts';
import { refineDeclaredConstants } from '../refinements/declaredConstants.ts';
import { refineDoctypes } from '../refinements/doctypes.ts';
import { refinePythonStrings } from '../refinements/pythonStrings.ts';
import { endsInBackslash, refineShellWords } from '../refinements/shellWords.ts';
import { refineTableHeader } from '../refinements/tableHeaders.ts';
import type { Lexer } from '../sliceLexer.ts';

export interface LineGrammar<State> {
  initial: State;
  lexLine(text: string, state: State): { tokens: LexedLine; state: State };
}

/**
 * A line longer than `maxLineChars` is shown plain. Up to `stateLineChars` it is still read, so that a string or
 * comment that it opens or closes counts. Many patterns take time with the square of a line's length.
 */
const lineLimitsOf = (language: string) =>
  language === 'cpp' || language === 'markdown'
    ? { maxLineChars: 1000, stateLineChars: 1000 }
    : { maxLineChars: 2000, stateLineChars: 4000 };

/** How far back a shell command that goes on in the next slice is remembered. */
const MOST_CONTINUED_LINES = 50;

function linePassOf<State>(language: string, grammar: LineGrammar<State>): (line: LexedLine) => LexedLine {
  if (language === 'toml') return refineTableHeader;
  if (['javascript', 'typescript', 'jsx', 'tsx'].includes(language)) return refineDeclaredConstants;
  if (['html', 'vue', 'svelte'].includes(language)) return refineDoctypes;
  if (language !== 'python') return (line) => line;
  return (line) => refinePythonStrings(line, (text) => grammar.lexLine(text, grammar.initial).tokens);
}

export function createLexer<State>(language: string, grammar: LineGrammar<State>): Lexer {
  const { maxLineChars, stateLineChars } = lineLimitsOf(language);
  const refineLine = linePassOf(language, grammar);
  let state = grammar.initial;
  let continued: readonly LexedLine[] = [];

  function lexLine(text: string, isSettled: boolean): LexedLine {
    const lexed = text.length <= stateLineChars ? grammar.lexLine(text, state) : null;
    if (lexed && isSettled) state = lexed.state;
    return lexed && text.length <= maxLineChars ? lexed.tokens : [{ content: text, category: 'plain' }];
  }

  function refineShell(lines: readonly LexedLine[], settledCount: number): readonly LexedLine[] {
    const known = continued.length;
    const all = [...continued, ...lines];
    const settled = all.slice(0, known + settledCount);
    continued = settled.slice(settled.findLastIndex((line) => !endsInBackslash(line)) + 1);
    continued = continued.slice(-MOST_CONTINUED_LINES);
    return refineShellWords(all, (index) => index >= known);
  }

  return {
    lex(slice, reachesEnd) {
      const texts = slice.split('\n');
      const settledCount = texts.length - (reachesEnd ? 1 : 0);
      const lines = texts.map((text, index) => lexLine(text, index < settledCount));
      return (language === 'shellscript' ? refineShell(lines, settledCount) : lines.map(refineLine)).map(
        paintLine,
      );
    },
  };
}
