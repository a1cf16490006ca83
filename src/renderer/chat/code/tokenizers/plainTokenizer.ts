import type { CodeLine, TokenizedCode, Tokenizer } from './tokenizer.ts';

export const splitLines = (code: string): string[] => code.split(/\r\n?|\n/);
export const plainLine = (content: string): CodeLine => [{ content, col: 0 }];
export const plainLines = (code: string): TokenizedCode => splitLines(code).map(plainLine);

export const textOfLine = (line: readonly { content: string }[]): string =>
  line.reduce((text, token) => text + token.content, '');

export const linesByNumber = (lines: TokenizedCode, lineNumbers: readonly number[]): Map<number, CodeLine> =>
  new Map(lineNumbers.map((number) => [number, lines[number - 1] ?? plainLine('')]));

function createPlainTokenizer(split: (code: string) => TokenizedCode): Tokenizer {
  return {
    languageStatus: () => 'no-grammar',
    loadLanguage: async () => true,
    onDidLoadLanguage: () => () => {},
    tokenizeSync: (code) => split(code),
    plainTokens: split,
    createIncrementalTokenizer() {
      let last: { code: string; lines: TokenizedCode } | undefined;
      const linesOf = (code: string) => {
        if (last?.code !== code) last = { code, lines: split(code) };
        return last.lines;
      };
      return {
        tokenizeLines: (_language, code, lineNumbers) => linesByNumber(linesOf(code), lineNumbers),
        tokenizedLineCount: (_language, code) => linesOf(code).length,
      };
    },
  };
}

export const plainTokenizer = createPlainTokenizer(plainLines);
