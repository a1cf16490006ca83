import { invariant } from '../../foundation/errors/invariant.ts';
import { ownMember } from '../../foundation/validate/records.ts';

/** A colour by its numbers, a colour that every theme has, or the name of another colour of the theme. */
export type ThemeColorValue = string;

export interface ThemeDefinition {
  id: string;
  colors: Readonly<Record<string, ThemeColorValue>>;
}

const primitives: Readonly<Record<string, string>> = { white: '#ffffff', black: '#000000' };

/** What a window shows before its page has painted, so it must be what the page paints. */
export const windowThemes: Readonly<Record<'light' | 'dark', ThemeDefinition>> = {
  light: { id: 'light', colors: { chrome: '#fbfaf8' } },
  dark: { id: 'dark', colors: { chrome: '#141414' } },
};

export function resolveThemeColor({
  value,
  theme,
  seen = [],
}: {
  value: ThemeColorValue;
  theme: ThemeDefinition;
  seen?: readonly string[];
}): string {
  if (/^#[0-9a-f]{6}$/i.test(value)) return value;
  const primitive = ownMember(primitives, value);
  if (primitive) return primitive;
  const next = ownMember(theme.colors, value);
  invariant(next !== undefined, `${theme.id}: ${value} is not #rrggbb, a primitive, or a theme color`);
  invariant(!seen.includes(value), `${theme.id}: reference cycle through ${value}`);
  return resolveThemeColor({ value: next, theme, seen: [...seen, value] });
}
