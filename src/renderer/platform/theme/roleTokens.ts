import { faded, ref } from './levelTokens.ts';
import { slotStem } from './tokenFamilies.ts';
import type { TokenKey, TokenOp } from './tokenOps.ts';

/** How much of the fill a fainter shade keeps, in percent. */
const shares = {
  'bg/{role}-primary-disabled': 40,
  'bg/{role}-secondary': 14,
  'bg/{role}-secondary-hover': 20,
  'bg/{role}-secondary-disabled': 8,
  'text/{role}-quaternary': 40,
  'border/{role}-quaternary': 12,
};
type Shade = keyof typeof shares;

/** Tints of a signal colour have to stand out more, as its other backgrounds do. */
const signalShares: Partial<Record<Shade, number>> = {
  'bg/{role}-secondary': 20,
  'bg/{role}-secondary-hover': 26,
};
const ownShares: Readonly<Record<string, Partial<Record<Shade, number>>>> = {
  danger: signalShares,
  success: signalShares,
  warning: signalShares,
};

/** What a component needs to show something in the colour of its role, such as `blue` or `danger`. */
export function roleColorTokens(role: string): Record<string, TokenOp> {
  const stem = slotStem(role);
  const slot = (suffix: string): TokenKey => stem + suffix;
  const shade = (name: Shade, from: TokenKey) => faded(from, ownShares[role]?.[name] ?? shares[name]);
  const bright = slot('FillBright');
  const tokens: Record<string, TokenOp> = {
    'bg/{role}-primary': ref(slot('Fill')),
    'bg/{role}-primary-hover': ref(slot('FillHover')),
    'bg/{role}-primary-disabled': shade('bg/{role}-primary-disabled', slot('Fill')),
    'bg/{role}-secondary': shade('bg/{role}-secondary', bright),
    'bg/{role}-secondary-hover': shade('bg/{role}-secondary-hover', bright),
    'bg/{role}-secondary-disabled': shade('bg/{role}-secondary-disabled', bright),
    'bg/{role}-bright': ref(bright),
    'fill/{role}-bubble-user': { op: 'userBubbleFill', stem },
    'text/{role}-primary': ref(slot('Foreground')),
    'text/{role}-quaternary': shade('text/{role}-quaternary', bright),
    'icon/{role}-primary': ref(slot('ForegroundBright')),
    'border/{role}-primary': ref(slot('Fill')),
    'border/{role}-quaternary': shade('border/{role}-quaternary', bright),
  };
  return Object.fromEntries(
    Object.entries(tokens).map(([name, token]) => [name.replace('{role}', role), token]),
  );
}
