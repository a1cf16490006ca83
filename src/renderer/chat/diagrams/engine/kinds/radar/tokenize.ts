import { type DiagramSource, syntaxErrorAt } from '../../source/syntaxError.ts';

/** Tried in this order. A word counts only if it isn't the beginning of a longer name. */
const TOKENS = [
  ['HEADER', /radar-beta(?::|(?![\w-]))/y],
  ['KEYWORD', /(?:showLegend|graticule|curve|ticks|axis|max|min)(?![\w-])/y],
  ['PUNCTUATION', /[:,[\]{}]/y],
  ['GRATICULE', /(?:circle|polygon)(?![\w-])/y],
  ['BOOLEAN', /(?:true|false)(?![\w-])/y],
  ['DESCRIPTION', /acc(?:(?:Title|Descr)[ \t]*:.*|Descr\s*\{[^}]*\})/y],
  ['TITLE', /title[ \t].*/y],
  // A name can't begin with a digit, or it would take every number.
  ['ID', /[\p{L}_](?:[\p{L}\d_-]*[\p{L}\d_])?/uy],
  ['NUMBER', /(?:\d+\.\d+|0|[1-9]\d*)(?![.\d])/y],
  ['STRING', /"[^"]*"|'[^']*'/y],
  ['BLANK', /\s+/y],
] as const;

export interface RadarToken {
  kind: (typeof TOKENS)[number][0];
  text: string;
  start: number;
}

export function tokenizeRadar(source: Pick<DiagramSource, 'type' | 'text'>): RadarToken[] {
  const tokenAt = (start: number): RadarToken => {
    for (const [kind, pattern] of TOKENS) {
      pattern.lastIndex = start;
      const text = pattern.exec(source.text)?.[0];
      if (text) return { kind, text, start };
    }
    throw syntaxErrorAt(source, start, 'Unexpected character');
  };
  const tokens: RadarToken[] = [];
  for (let start = 0; start < source.text.length; ) {
    const token = tokenAt(start);
    if (token.kind !== 'BLANK' && token.kind !== 'DESCRIPTION') tokens.push(token);
    start += token.text.length;
  }
  return tokens;
}
