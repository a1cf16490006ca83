import { matchesKeywordIgnoringCase } from '../../source/keywords.ts';

/** Named as the parser's messages name them. */
export type SankeyTokenKind =
  | 'EOF'
  | 'INVALID'
  | 'SANKEY'
  | 'NEWLINE'
  | 'COMMA'
  | 'DQUOTE'
  | 'NON_ESCAPED_TEXT'
  | 'ESCAPED_TEXT'
  | 'END_OF_RECORDS';

export interface SankeyToken {
  kind: SankeyTokenKind;
  text: string;
  start: number;
}

const PLAIN_TOKENS: [SankeyTokenKind, RegExp][] = [
  ['NEWLINE', /\r?\n/y],
  ['COMMA', /,/y],
  ['DQUOTE', /"/y],
  ['NON_ESCAPED_TEXT', /[^",\r\n]+/y],
];
const QUOTED_TOKENS: [SankeyTokenKind, RegExp][] = [
  ['DQUOTE', /"(?!")/y],
  ['ESCAPED_TEXT', /(?:[^"]|"")+/y],
];

const headerAt = (text: string, start: number) =>
  ['sankey-beta', 'sankey'].find(
    (header) =>
      matchesKeywordIgnoringCase(text, start, header) && !/\w/.test(text.charAt(start + header.length)),
  );

function tokenAt(text: string, start: number, patterns: typeof PLAIN_TOKENS): SankeyToken {
  for (const [kind, pattern] of patterns) {
    pattern.lastIndex = start;
    const taken = pattern.exec(text)?.[0];
    if (taken) return { kind, text: taken, start };
  }
  return { kind: 'INVALID', text: '', start };
}

export function tokenizeSankey(text: string): SankeyToken[] {
  const tokens: SankeyToken[] = [];
  let hasHeader = false;
  let isQuoted = false;
  for (let start = 0; start < text.length; ) {
    const header = hasHeader || isQuoted ? undefined : headerAt(text, start);
    const token: SankeyToken = header
      ? { kind: 'SANKEY', text: text.slice(start, start + header.length), start }
      : tokenAt(text, start, isQuoted ? QUOTED_TOKENS : PLAIN_TOKENS);
    tokens.push(token);
    if (token.kind === 'INVALID') return tokens;
    if (token.kind === 'SANKEY') hasHeader = true;
    if (token.kind === 'DQUOTE') isQuoted = !isQuoted;
    start += token.text.length;
  }
  const end = { text: '', start: text.length };
  return [...tokens, { ...end, kind: isQuoted ? 'ESCAPED_TEXT' : 'END_OF_RECORDS' }, { ...end, kind: 'EOF' }];
}
