// Forms that a regular expression could only find by backtracking, or not at all because brackets nest.

export interface Match {
  index: number;
  /** Consecutive spans of the text, from `index` on. */
  groups: readonly string[];
}

export interface Matcher {
  /** The scope of each group. */
  kinds: readonly string[];
  /** `previous` is this matcher's last match in the same text. */
  find(text: string, from: number, previous?: Match): Match | null;
}

type Search = (text: string, from: number) => Match | null;

/** A match that the search hasn't passed yet is still the next one. */
const matcherOf = (kinds: readonly string[], search: Search): Matcher => ({
  kinds,
  find: (text, from, previous) => (previous && previous.index >= from ? previous : search(text, from)),
});

function execAt(pattern: RegExp, text: string, from: number): RegExpExecArray | null {
  pattern.lastIndex = from;
  return pattern.exec(text);
}

const IDENTIFIER = /(?<![\w\\])[A-Za-z_]\w*/g;

/** Tries each identifier once; `groupsAt` gets it and the position behind it. */
const atIdentifiers =
  (groupsAt: (text: string, name: string, end: number) => readonly string[] | null): Search =>
  (text, from) => {
    for (let name, end = from; (name = execAt(IDENTIFIER, text, end)); ) {
      end = name.index + name[0].length;
      const groups = groupsAt(text, name[0], end);
      if (groups) return { index: name.index, groups };
    }
    return null;
  };

export const patternMatcher = (pattern: RegExp, scope: string): Matcher =>
  matcherOf([scope], (text, from) => {
    const match = execAt(pattern, text, from);
    return match && { index: match.index, groups: [match[0]] };
  });

const INFIX_DEFINITION = /(\s*)([-+*/^&|%#$@<>:~.!?]+|\\[a-z]+)(\s*[A-Za-z_]\w*)(\s*==(?!=))/y;

/** The definition of an infix operator: `a ++ b ==`. */
export const parametersAroundName = (): Matcher =>
  matcherOf(
    ['variable.parameter', 'variable.parameter', 'entity.name.function', 'variable.parameter', 'source'],
    atIdentifiers((text, name, end) => {
      const rest = execAt(INFIX_DEFINITION, text, end);
      return rest && [name, ...rest.slice(1)];
    }),
  );

/** `follower` must be sticky. */
export const nameBeforePattern = (follower: RegExp, scope: string): Matcher =>
  matcherOf(
    [scope, scope],
    atIdentifiers((text, name, end) => {
      const rest = execAt(follower, text, end);
      return rest && [name, rest[0]];
    }),
  );

/** `f[x \in S] ==`; the second group ends behind the next match of `closing`, which must be global. */
export const nameBeforeBracket = (closing: RegExp): Matcher =>
  matcherOf(
    ['entity.name.function', 'source'],
    atIdentifiers((text, name, end) => {
      const close = execAt(/ *\[/y, text, end) && execAt(closing, text, end);
      return close && [name, text.slice(end, close.index + close[0].length)];
    }),
  );

/** The positions of delimiters that belong together, in the order in which they close: inner ones first. */
function* pairsOf(text: string, from: number, opener: string, closer: string): Generator<[number, number]> {
  const open: number[] = [];
  for (let at = from; at < text.length; at++) {
    if (text.startsWith(opener, at)) {
      open.push(at);
      at += opener.length - 1;
    } else if (text.startsWith(closer, at)) {
      const start = open.pop();
      if (start !== undefined) yield [start, at];
      at += closer.length - 1;
    }
  }
}

/** `[Next]_vars` */
export const bracketedWithSuffix = (opener: string, closer: string): Matcher =>
  matcherOf(['keyword.operator', 'keyword.operator'], (text, from) => {
    for (const [start, close] of pairsOf(text, from, opener, closer)) {
      const end = close + closer.length;
      const suffix = close > start + opener.length && execAt(/_[A-Za-z]\w*/y, text, end);
      if (suffix) return { index: start, groups: [text.slice(start, end), suffix[0]] };
    }
    return null;
  });

/** `[Domain -> Range]` */
export const delimitedForm = (
  opener: string,
  separator: string,
  closer: string,
  kinds: readonly string[],
): Matcher =>
  matcherOf(kinds, (text, from) => {
    for (const [start, close] of pairsOf(text, from, opener, closer)) {
      const inner = text.slice(start + opener.length, close);
      const at = inner.indexOf(separator);
      if (at === -1) continue;
      return {
        index: start,
        groups: [opener, inner.slice(0, at), separator, inner.slice(at + separator.length), closer],
      };
    }
    return null;
  });
