import { expect, test } from 'vitest';
import { darkTheme } from './darkTheme.ts';
import { lightTheme } from './lightTheme.ts';
import { roleColorTokens } from './roleTokens.ts';
import { colorTokenNames, statusTokenDescriptors, syntaxPaletteOf } from './tokenLists.ts';
import { deriveThemeToken } from './tokenOps.ts';

test('every listed colour token exists in the theme, and is listed once', () => {
  const names = colorTokenNames();
  expect(names.filter((name) => !Object.hasOwn(darkTheme.tokens, name))).toEqual([]);
  expect(new Set(names).size).toBe(names.length);
  expect(names).toEqual(expect.arrayContaining(statusTokenDescriptors().map(({ name }) => name)));
  expect(syntaxPaletteOf(darkTheme.syntax).tag).toBe(darkTheme.syntax.syntaxKeyword);
});

test.each(['blue', 'warning'])(
  'the colour tokens of %s refer to existing slots, and only the user’s bubble differs by theme',
  (role) => {
    const tokens = roleColorTokens(role);
    expect(Object.keys(tokens)).toHaveLength(13);
    const slots = new Set(Object.keys(darkTheme.slots));
    const differing = Object.entries(tokens).flatMap(([name, token]) => {
      if ('ref' in token) expect(slots).toContain(token.ref);
      return deriveThemeToken(token, darkTheme) === deriveThemeToken(token, lightTheme) ? [] : [name];
    });
    expect(differing).toEqual([`fill/${role}-bubble-user`]);
  },
);
