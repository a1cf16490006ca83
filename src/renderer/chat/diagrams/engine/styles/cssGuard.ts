/** No quotes, escapes, comments, colons or semicolons: a value can neither hide a name nor end its declaration. */
const PERMITTED_CHARACTERS = /^[\w #%.,()+/-]{1,200}$/;
const PLAIN_VALUE = /^[\w #%.,-]+$/;
const PERMITTED_FUNCTIONS = new Set([
  'rgb',
  'rgba',
  'hsl',
  'hsla',
  'oklab',
  'oklch',
  'color-mix',
  'calc',
  'var',
]);

/** A value from an author's style, if it can load nothing and read nothing of the page. */
export function checkCssValue(written: unknown): string | undefined {
  if (typeof written !== 'string') return undefined;
  const value = written.trim();
  if (!PERMITTED_CHARACTERS.test(value)) return undefined;
  if (!/[()]/.test(value)) return PLAIN_VALUE.test(value) ? value : undefined;

  let depth = 0;
  for (const { 0: token, 1: name = '', index } of value.matchAll(/([\w-]*)\(|\)/g)) {
    depth += token === ')' ? -1 : 1;
    const called = name.toLowerCase();
    if (depth < 0 || (called && !PERMITTED_FUNCTIONS.has(called))) return undefined;
    if (called === 'var' && !/^ *--trelk-/.test(value.slice(index + token.length))) return undefined;
  }
  return depth === 0 ? value : undefined;
}
