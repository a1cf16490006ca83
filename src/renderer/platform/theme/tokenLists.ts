import { darkTheme } from './darkTheme.ts';
import { type CodeCategory, type SyntaxSlots, syntaxSlotOf } from './syntaxPalette.ts';
import { bgLevels, gitStates, levels, paletteColors, statusColors, tokenKey } from './tokenFamilies.ts';
import type { TokenKey } from './tokenOps.ts';

export interface TokenDescriptor {
  name: TokenKey;
  color: string;
  family: 'text' | 'icon' | 'bg';
  level: (typeof bgLevels)[number];
}

/** The tokens of the colours that say how something went. */
export const statusTokenDescriptors = (): TokenDescriptor[] =>
  statusColors.flatMap((color) => {
    const describe = (family: TokenDescriptor['family'], level: TokenDescriptor['level']) => ({
      name: tokenKey(family, color, level),
      color,
      family,
      level,
    });
    return [
      ...levels.flatMap((level) => [describe('text', level), describe('icon', level)]),
      ...bgLevels.map((level) => describe('bg', level)),
    ];
  });

/** Every token of a colour, family by family. */
export const colorTokenNames = (): TokenKey[] => {
  const atLevels = (families: readonly string[], ...color: string[]) =>
    levels.flatMap((level) => families.map((family) => tokenKey(family, ...color, level)));
  return [
    ...paletteColors.flatMap((color) => [
      ...atLevels(['text', 'icon', 'bg', 'stroke'], color),
      tokenKey('bg', color, 'quinary'),
    ]),
    ...gitStates.flatMap((state) => [
      ...atLevels(['text', 'icon', 'bg'], 'git', state),
      tokenKey('stroke', 'git', state),
      tokenKey('stroke', 'git', state, 'secondary'),
    ]),
    // The strongest stroke is the one without a level.
    ...atLevels(['text', 'icon', 'bg', 'stroke'], 'accent').filter((name) => name !== 'strokeAccentPrimary'),
    'bgAccentQuinary',
    'strokeAccent',
    ...statusColors.flatMap((color) => [
      ...atLevels(['text', 'icon', 'bg'], color),
      tokenKey('bg', color, 'quinary'),
    ]),
  ];
};

/** Everything that a theme may supply. */
export const themeSlotNames: readonly TokenKey[] = [
  ...Object.keys(darkTheme.slots),
  ...Object.keys(darkTheme.syntax),
  ...Object.keys(darkTheme.terminalAnsi).map((color) => tokenKey('terminalAnsi', color)),
];

/** The colour of each kind of token in highlighted code. */
export const syntaxPaletteOf = (slots: SyntaxSlots): Record<CodeCategory, string> =>
  Object.fromEntries(
    Object.entries(syntaxSlotOf).map(([category, slot]) => [category, slots[slot]]),
  ) as Record<CodeCategory, string>;
