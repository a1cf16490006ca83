import { isBlank, isKeyword, type LexedLine, type LexedToken, recolour } from '../categories.ts';

const COMMAND_SEPARATORS = new Set([';', ';;', '&', '&&', '|', '||', '|&']);
/** What follows the start of an expansion belongs to it. */
const JOINS_NEXT = /\$[{(]?$/;
const EXCLUDED_SYMBOLS = /^[()[\]{}<>]+$/;

export const endsInBackslash = (line: LexedLine): boolean =>
  line.findLast((token) => !isBlank(token))?.content.trim() === '\\';

/** Strings and comments stay whole; other tokens are cut where blanks begin and end. */
const cutIntoWords = (token: LexedToken): LexedLine =>
  token.category === 'string' || token.category === 'comment'
    ? [token]
    : (token.content.match(/\s+|\S+/g) ?? ['']).map((content) => ({ ...token, content }));

/** Colours a command's flags as parameters, and its other arguments and assigned values as strings. */
export function refineShellWords(
  lines: readonly LexedLine[],
  isWanted: (index: number) => boolean,
): LexedLine[] {
  let areArgumentsOpen = false;
  let word: 'none' | 'string' | 'flag' = 'none';
  let isDeclaration = false;

  function refine(token: LexedToken, previous: LexedToken | undefined): LexedToken {
    const { content, category } = token;
    const isNewWord = !previous || /\s$/.test(previous.content);
    if (isNewWord || isBlank(token)) word = 'none';
    if (isBlank(token)) return token;
    if (category === 'operator' && COMMAND_SEPARATORS.has(content)) {
      areArgumentsOpen = isDeclaration = false;
      word = 'none';
      return token;
    }
    if (category === 'function') areArgumentsOpen = true;
    if (isKeyword(token)) isDeclaration = category === 'keyword-declaration';
    if (!areArgumentsOpen && word === 'none') {
      const isAssignment = category === 'operator' && content === '=' && previous?.category === 'variable';
      if (isAssignment && !isDeclaration) word = 'string';
      return token;
    }

    const isBareSymbol = content === '\\' || content === '{}';
    const keepsColour =
      JOINS_NEXT.test(previous?.content ?? '') ||
      (category === 'plain' && !isBareSymbol) ||
      category === 'string' ||
      content.startsWith('$');
    if (keepsColour) {
      word = 'string';
      return token;
    }
    const isPartOfWord =
      isBareSymbol ||
      category === 'variable' ||
      (category === 'foreground' && !EXCLUDED_SYMBOLS.test(content)) ||
      (category === 'operator' && word !== 'none') ||
      (category === 'number' && !areArgumentsOpen);
    if (!isPartOfWord) return token;
    if (word === 'none') word = content.startsWith('-') ? 'flag' : 'string';
    return recolour(token, word === 'flag' ? 'variable-parameter' : 'string');
  }

  return lines
    .map((line) => {
      const refined = line.flatMap(cutIntoWords).map((token, index, all) => refine(token, all[index - 1]));
      areArgumentsOpen &&= endsInBackslash(line);
      return refined;
    })
    .filter((_, index) => isWanted(index));
}
