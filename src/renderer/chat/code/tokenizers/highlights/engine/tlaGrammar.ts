import type { Category, LexedToken } from '../categories.ts';
import {
  bracketedWithSuffix,
  delimitedForm,
  type Match,
  type Matcher,
  nameBeforeBracket,
  nameBeforePattern,
  parametersAroundName,
  patternMatcher,
} from '../refinements/matchers.ts';
import type { LineGrammar } from './lexer.ts';

// The engine ships no grammar for TLA+. Its state between lines is the depth of open comments.

const categoryOfScope: Record<string, Category> = {
  'variable.parameter': 'variable-parameter',
  'entity.name.function': 'function',
  'keyword.operator': 'operator',
  keyword: 'keyword',
  number: 'number',
};

const words = [
  patternMatcher(
    /\b(?:MODULE|EXTENDS|CONSTANTS?|VARIABLES?|ASSUME|THEOREM|LEMMA|INSTANCE|WITH|LOCAL|LET|IN|IF|THEN|ELSE|CASE|OTHER|CHOOSE|EXCEPT|UNCHANGED|ENABLED|SUBSET|UNION|DOMAIN|RECURSIVE|TRUE|FALSE)\b|\\[A-Za-z]+/g,
    'keyword',
  ),
  patternMatcher(/\b\d+\b/g, 'number'),
];

const forms = [
  parametersAroundName(),
  nameBeforePattern(/\s*(?=(?:\([^()]*\)\s*)?==(?!=))/y, 'entity.name.function'),
  nameBeforeBracket(/\]\s*==(?!=)/g),
  bracketedWithSuffix('[', ']'),
  bracketedWithSuffix('<<', '>>'),
  delimitedForm('[', '->', ']', ['keyword.operator', 'source', 'keyword', 'source', 'keyword.operator']),
  ...words,
];

/** The match that starts first wins; of those that start together, the first matcher's. */
function scan(text: string, matchers: readonly Matcher[]): LexedToken[] {
  const tokens: LexedToken[] = [];
  const found = new Map<Matcher, Match | null>();
  let at = 0;
  for (;;) {
    let first: { matcher: Matcher; match: Match } | undefined;
    for (const matcher of matchers) {
      const previous = found.get(matcher);
      const match = previous === null ? null : matcher.find(text, at, previous);
      found.set(matcher, match);
      if (match && match.index < (first?.match.index ?? Infinity)) first = { matcher, match };
    }
    tokens.push({ content: text.slice(at, first?.match.index), category: 'plain' });
    if (!first) return tokens.filter((token) => token.content !== '');
    at = first.match.index;
    for (const [place, content] of first.match.groups.entries()) {
      const category = categoryOfScope[first.matcher.kinds[place] ?? 'source'];
      tokens.push(...(category ? [{ content, category }] : scan(content, words)));
      at += content.length;
    }
  }
}

const IN_CODE = /\(\*|\\\*.*|"(?:[^"\\]|\\.)*"?/;
const IN_COMMENT = /\(\*|\*\)/;

export const tlaGrammar: LineGrammar<number> = {
  initial: 0,
  lexLine(text, openComments) {
    const tokens: LexedToken[] = [];
    let depth = openComments;
    for (let rest = text; rest !== ''; ) {
      const { 0: mark = '', index = rest.length } = (depth > 0 ? IN_COMMENT : IN_CODE).exec(rest) ?? {};
      const before = rest.slice(0, index);
      if (depth > 0) tokens.push({ content: before + mark, category: 'comment' });
      else
        tokens.push(...scan(before, forms), {
          content: mark,
          category: mark.startsWith('"') ? 'string' : 'comment',
        });
      if (mark === '(*') depth++;
      if (mark === '*)') depth--;
      rest = rest.slice(index + mark.length);
    }
    return { tokens: tokens.filter((token) => token.content !== ''), state: depth };
  },
};
