import { expect, test } from 'vitest';
import { darkTheme } from './darkTheme.ts';
import { themeVariableSheet } from './themeSheet.ts';
import { deriveThemeToken, type TokenDefinition } from './tokenOps.ts';
import { tokensSheet } from './tokensSheet.ts';

function declarationsIn(css: string): Record<string, string> {
  const oneLine = css.replace(/\s+/g, ' ').replace(/(?<=\() | (?=\))/g, '');
  return Object.fromEntries(
    [...oneLine.matchAll(/(--mivren-[\w-]+): ?([^;]+);/g)].map(([, name, value]) => [name, value]),
  );
}

const [beforeLight = '', lightRule = '', afterLight = ''] = tokensSheet().split(
  /\[data-theme="light"\] \{([^}]*)\}/,
);

test('the pages’ style sheet has the same values as the theme', () => {
  expect(declarationsIn(beforeLight + afterLight)).toEqual(declarationsIn(themeVariableSheet()));
});

test('the light theme has its own value for every colour of the dark one', () => {
  const [, darkRule = ''] = beforeLight.split('[data-theme="dark"]');
  expect(Object.keys(declarationsIn(lightRule))).toEqual(
    expect.arrayContaining(Object.keys(declarationsIn(darkRule))),
  );
});

test('a hover colour defined by a theme is used instead of a computed one', () => {
  const name = '--mivren-bg-git-added-primary-hover';
  const theme = { ...darkTheme, slots: { ...darkTheme.slots, addedFillHover: '#123456' } };
  const sheet = themeVariableSheet({ selector: '.preview', theme });
  expect(declarationsIn(sheet)[name]).toBe('var(--mivren-added-fill-hover)');
  expect(declarationsIn(themeVariableSheet())[name]).toBe(
    'color-mix(in srgb, var(--mivren-base) 10%, var(--mivren-added))',
  );
  expect(sheet.startsWith('.preview {\n') && sheet.endsWith(';\n}')).toBe(true);
});

const ops: [want: string, op: TokenDefinition][] = [
  ['#000000b8', '#000000b8'],
  [
    'color-mix(in srgb, var(--mivren-bg-blue-primary) 50%, transparent)',
    { op: 'ref', ref: 'bgBluePrimary', fadePercent: 50 },
  ],
  [
    'color-mix(in srgb, oklch(0 0 0) 12.5%, var(--mivren-chrome))',
    { op: 'mixBlackChrome', blackPercent: 12.5 },
  ],
  ['color-mix(in srgb, oklch(1 0 0) 8%, transparent)', { op: 'mixWhite', whitePercent: 8 }],
  [
    '0 1px red',
    { op: 'shadow', candidates: [{ slot: 'deepShadow', value: '0 9px red' }, { value: '0 1px red' }] },
  ],
];
test.each(ops)('a theme token becomes %s', (want, op) => expect(deriveThemeToken(op, darkTheme)).toBe(want));
