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

/** `text`, `git`, `added` and `primary` give `textGitAddedPrimary`. */
export const tokenKey = (first: string, ...more: string[]): TokenKey =>
  first + more.map((word) => word.charAt(0).toUpperCase() + word.slice(1)).join('');

/** The slots of a colour are named by its stem. */
export const slotStem = (color: string): string => (color === 'warning' ? 'warn' : color);
