import type { LexedLine, LexedToken } from '../categories.ts';

const DECLARATION = /^(<!doctype)((?:"[^"]*"|'[^']*'|[^>"'])*)(>?)(.*)$/i;
const WORDS = /\s+|"[^"]*"|'[^']*'|[^\s"']+/g;

const wordOf = (content: string): LexedToken => ({
  content,
  category: /^\s/.test(content) ? 'plain' : /^["']/.test(content) ? 'string' : 'attribute',
});

function partsOf(token: LexedToken): LexedToken[] {
  if (token.category !== 'tag-doctype') return [token];
  if (token.content.toLowerCase() === '<!doctype>') return [{ ...token, category: 'plain' }];
  const [, opening, attributes = '', closing = '', trailing = ''] = DECLARATION.exec(token.content) ?? [];
  if (opening === undefined) return [token];
  const parts: LexedToken[] = [
    { ...token, content: opening },
    ...(attributes.match(WORDS) ?? []).map(wordOf),
    { ...token, content: closing },
    { content: trailing, category: 'plain' },
  ];
  return parts.filter((part) => part.content !== '');
}

export const refineDoctypes = (line: LexedLine): LexedLine =>
  line.some((token) => token.category === 'tag-doctype') ? line.flatMap(partsOf) : line;
