import { faded, ref } from './levelTokens.ts';
import type { TokenOp } from './tokenOps.ts';

export type ThemeName = 'dark' | 'light';

/** A colour of the theme, or one for each theme. */
export type RoleTokenValue = TokenOp | Readonly<Record<ThemeName, TokenOp>>;

/**
 * The slot that fills the user's own messages. On light pages a colour's plain fill is as deep as its text, too
 * heavy for a bubble.
 */
const userBubbleFill: Readonly<Record<ThemeName, string>> = { dark: 'Fill', light: 'FillBright' };

type Shades = Readonly<Record<string, number>>;

/** How much of the slot is left, by the token's pattern. */
const shades: Shades = {
  'bg/{role}-primary-disabled': 40,
  'bg/{role}-secondary': 12,
  'bg/{role}-secondary-hover': 18,
  'bg/{role}-secondary-disabled': 6,
  'text/{role}-quaternary': 40,
  'border/{role}-quaternary': 12,
};

/** Statuses have to be seen, also where they only tint a surface. */
const statusShades: Shades = { 'bg/{role}-secondary': 20, 'bg/{role}-secondary-hover': 26 };
const shadesOfRole: Readonly<Record<string, Shades>> = {
  danger: statusShades,
  success: statusShades,
  warn: statusShades,
};

/** The tokens of a colour role, such as `blue` or `danger`, by names such as `bg/blue-primary`. */
export function roleColorTokens(role: string): Record<string, RoleTokenValue> {
  const derive = (pattern: string, slot: string) =>
    faded(role + slot, shadesOfRole[role]?.[pattern] ?? shades[pattern]!);
  const derived = (pattern: string, slot: string) => [pattern.replace('{role}', role), derive(pattern, slot)];
  return {
    [`bg/${role}-primary`]: ref(`${role}Fill`),
    [`bg/${role}-primary-hover`]: ref(`${role}FillHover`),
    [`bg/${role}-bright`]: ref(`${role}FillBright`),
    [`fill/${role}-bubble-user`]: {
      dark: ref(role + userBubbleFill.dark),
      light: ref(role + userBubbleFill.light),
    },
    [`text/${role}-primary`]: ref(`${role}Foreground`),
    [`icon/${role}-primary`]: ref(`${role}ForegroundBright`),
    [`border/${role}-primary`]: ref(`${role}Fill`),
    ...Object.fromEntries([
      derived('bg/{role}-primary-disabled', 'Fill'),
      derived('bg/{role}-secondary', 'FillBright'),
      derived('bg/{role}-secondary-hover', 'FillBright'),
      derived('bg/{role}-secondary-disabled', 'FillBright'),
      derived('text/{role}-quaternary', 'FillBright'),
      derived('border/{role}-quaternary', 'FillBright'),
    ]),
  };
}
