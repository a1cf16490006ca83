const CLASSES = new Map(
  Object.entries({
    alnum: 'a-zA-Z0-9',
    alpha: 'a-zA-Z',
    ascii: '\\x00-\\x7f',
    blank: ' \\t',
    cntrl: '\\x00-\\x1f\\x7f',
    digit: '0-9',
    graph: '\\x21-\\x7e',
    lower: 'a-z',
    print: '\\x20-\\x7e',
    punct: '\\x21-\\x2f\\x3a-\\x40\\x5b-\\x60\\x7b-\\x7e',
    space: ' \\t\\r\\n\\v\\f',
    upper: 'A-Z',
    word: 'a-zA-Z0-9_',
    xdigit: 'a-fA-F0-9',
  }),
);

const GLOB_TOKEN = /\*\*\/|\*+|\[[!^]?\]?(?:\[:\^?\w+:\]|[^\]])*\]|\\.|./gsu;

const literal = (character: string) => `\\u{${character.codePointAt(0)?.toString(16)}}`;

function bracket(token: string): string {
  const isNegated = /^\[[!^]/.test(token);
  const members = token
    .slice(isNegated ? 2 : 1, -1)
    .replace(
      /\[:(\^?)(\w+):\]|(.)-(.)|./gsu,
      (member, caret: string, name?: string, from?: string, to = '') => {
        if (name === undefined)
          return from === undefined ? literal(member) : `${literal(from)}-${literal(to)}`;
        if (!CLASSES.has(name)) throw new Error(`Unknown character class: ${member}`);
        return `[${caret}${CLASSES.get(name)}]`;
      },
    );
  return `(?!\\/)[${isNegated ? '^' : ''}${members}]`;
}

/** Matches relative paths, in any case. A glob without a slash matches a name at any depth. */
export function globToRegExp(glob: string): RegExp {
  let openBraces = 0;
  const source = glob.replace(/^\/|\/$/g, '').replace(GLOB_TOKEN, (token) => {
    if (token === '**/') return '(?:.*\\/)?';
    if (token.startsWith('*')) return token === '*' ? '[^\\/]*' : '.*';
    if (token === '?') return '[^\\/]';
    if (token === '{' || (token === '}' && openBraces > 0)) {
      openBraces += token === '{' ? 1 : -1;
      return token === '{' ? '(?:' : ')';
    }
    if (token === ',' && openBraces > 0) return '|';
    if (token.startsWith('[') && token.length > 2) return bracket(token);
    return literal(token.replace(/^\\(?=.)/s, ''));
  });
  return new RegExp(`${/\/./s.test(glob) ? '^' : '(?:^|\\/)'}(?:${source})$`, 'isv');
}
