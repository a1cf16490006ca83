import { isBlank, type LexedLine, type LexedToken } from '../categories.ts';

const PREFIX = /^(?:[bft]r|r[bft]|[bfrtu])(?=["'])/i;
/** An expression, then perhaps a conversion or a format. A colon within brackets belongs to the expression. */
const FIELD = /^((?:\([^()]*\)|\[[^[\]]*\]|!=|[^!:([])+)(![rsa](?::.*)?|:.*)?$/;

const isSpecial = (token: LexedToken | undefined, text: string) =>
  token?.category === 'punctuation-special' && token.content === text;

export function refinePythonStrings(line: LexedLine, lexPython: (text: string) => LexedLine): LexedLine {
  function partsOf(token: LexedToken, index: number): LexedLine {
    if (token.category !== 'string') return [token];
    if (isSpecial(line[index - 1], '{') && isSpecial(line[index + 1], '}')) {
      const [, expression, format] = FIELD.exec(token.content) ?? [];
      if (expression === undefined) return [token];
      return [
        ...lexPython(expression),
        ...(format ? [{ content: format, category: 'keyword' } as const] : []),
      ];
    }
    const prefix = PREFIX.exec(token.content)?.[0];
    if (prefix === undefined) return [token];
    // After a string or a field, these letters are the string's own text.
    const before = line.slice(0, index).findLast((earlier) => !isBlank(earlier));
    if (!before || before.category === 'string' || before.category === 'punctuation-special') return [token];
    return [
      { ...token, content: prefix, category: 'keyword' },
      { ...token, content: token.content.slice(prefix.length) },
    ];
  }
  return line.some((token) => token.category === 'string') ? line.flatMap(partsOf) : line;
}
