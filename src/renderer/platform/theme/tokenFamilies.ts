import type { TokenKey } from './tokenOps.ts';

export const paletteColors = [
  'blue',
  'cyan',
  'green',
  'magenta',
  'orange',
  'purple',
  'red',
  'yellow',
] as const;
export const statusColors = ['danger', 'success', 'warning'] as const;
export const gitStates = ['added', 'modified', 'removed', 'untracked'] as const;

/** From the strongest to the faintest. Backgrounds have one more. */
export const levels = ['primary', 'secondary', 'tertiary', 'quaternary'] as const;
export const bgLevels = [...levels, 'quinary'] as const;

export type TokenFamily = 'text' | 'icon' | 'bg';
export type TokenLevel = (typeof bgLevels)[number];

export interface TokenDescriptor {
  name: TokenKey;
  color: string;
  family: TokenFamily;
  level: TokenLevel;
}

/** `text`, `git`, `added` and `primary` give `textGitAddedPrimary`. */
export const tokenKey = (first: string, ...more: string[]): TokenKey =>
  first + more.map((word) => word.charAt(0).toUpperCase() + word.slice(1)).join('');

/** The slots of a colour are named by its stem. */
export const slotStem = (color: string): string => (color === 'warning' ? 'warn' : color);

export const statusTokenDescriptors = (): TokenDescriptor[] =>
  statusColors.flatMap((color) => {
    const describe = (family: TokenFamily, level: TokenLevel) => ({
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

/** Every coloured token: the palette's, version control's, the accent's and those of statuses. */
export function colorTokenNames(): TokenKey[] {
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
    // The accent's strongest stroke has no level in its name.
    ...atLevels(['text', 'icon', 'bg', 'stroke'], 'accent').filter((key) => key !== 'strokeAccentPrimary'),
    'bgAccentQuinary',
    'strokeAccent',
    ...statusColors.flatMap((color) => [
      ...atLevels(['text', 'icon', 'bg'], color),
      tokenKey('bg', color, 'quinary'),
    ]),
  ];
}
