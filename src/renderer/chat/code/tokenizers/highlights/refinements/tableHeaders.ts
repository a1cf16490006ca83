import { isBlank, type LexedLine, type LexedToken, recolour } from '../categories.ts';

const isKeyOrDot = ({ category, content }: LexedToken) =>
  category === 'property' || (category === 'punctuation-delimiter' && content === '.');

/** The keys of `[tool.poetry]` and `[[bin]]` stand out as keywords. */
export function refineTableHeader(line: LexedLine): LexedLine {
  const open = line.findIndex((token) => !isBlank(token));
  const opener = line[open]?.content;
  if (opener !== '[' && opener !== '[[') return line;
  const close = line.findIndex((token, index) => index > open && !isKeyOrDot(token));
  if (close === open + 1 || line[close]?.content !== ']'.repeat(opener.length)) return line;
  return line.map((token, index) =>
    index < close && token.category === 'property' ? recolour(token, 'keyword') : token,
  );
}
