import type { Theme } from './darkTheme.ts';

/** A camelCase name, such as `textAccentPrimary`. */
export type TokenKey = string;

/** How a token follows from others. Percentages are those of the first colour. */
export type TokenOp =
  | { op: 'ref'; ref: TokenKey; fadePercent?: number }
  | { op: 'mixTransparent' | 'mixTransparentOverlay'; ref: TokenKey; percent: number }
  | { op: 'mixTransparentAlpha'; key: TokenKey; percent: number }
  | { op: 'mixTwo' | 'mixTwoOklab'; k1: TokenKey; p1: number; k2: TokenKey }
  | { op: 'mixRefs'; ref1: TokenKey; p1: number; ref2: TokenKey }
  | { op: 'mixWhiteRef' | 'mixBlackRef'; ref: TokenKey; colorPercent: number }
  | { op: 'mixBlackChrome' | 'mixBlack'; blackPercent: number }
  | { op: 'mixWhite'; whitePercent: number }
  | { op: 'themeSlot'; slot: TokenKey; fallback: TokenOp }
  /** The fill that the theme gives to the user's messages, in the colour of the stem. */
  | { op: 'userBubbleFill'; stem: string }
  | { op: 'shadow'; candidates: readonly ShadowCandidate[] };

export interface ShadowCandidate {
  value: string;
  /** The slot that the shadow needs, if it needs one. */
  slot?: TokenKey;
}

/** A plain text is written as it is. */
export type TokenDefinition = TokenOp | string;

export const kebabCase = (key: string): string =>
  key.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);

export const tokenVariable = (key: TokenKey): string => `var(--mivren-${kebabCase(key)})`;

const mix = (color: string, percent: number, other: string, space = 'srgb') =>
  `color-mix(in ${space}, ${color} ${percent}%, ${other})`;

/** The CSS value of a token. */
export function deriveThemeToken(op: TokenDefinition, theme?: Theme): string {
  if (typeof op === 'string') return op;
  switch (op.op) {
    case 'ref': {
      const color = tokenVariable(op.ref);
      return op.fadePercent === undefined ? color : mix(color, op.fadePercent, 'transparent');
    }
    case 'mixTransparent':
    case 'mixTransparentOverlay':
      return mix(tokenVariable(op.ref), op.percent, 'transparent');
    case 'mixTransparentAlpha':
      return mix(tokenVariable(op.key), op.percent, 'transparent');
    case 'mixTwo':
      return mix(tokenVariable(op.k1), op.p1, tokenVariable(op.k2));
    case 'mixTwoOklab':
      return mix(tokenVariable(op.k1), op.p1, tokenVariable(op.k2), 'oklab');
    case 'mixRefs':
      return mix(tokenVariable(op.ref1), op.p1, tokenVariable(op.ref2));
    case 'mixWhiteRef':
      return mix(tokenVariable(op.ref), op.colorPercent, 'white');
    case 'mixBlackRef':
      return mix(tokenVariable(op.ref), op.colorPercent, 'black');
    case 'mixBlackChrome':
      return mix('oklch(0 0 0)', op.blackPercent, tokenVariable('chrome'));
    case 'mixBlack':
      return mix('oklch(0 0 0)', op.blackPercent, 'transparent');
    case 'mixWhite':
      return mix('oklch(1 0 0)', op.whitePercent, 'transparent');
    case 'themeSlot':
      return hasSlot(theme, op.slot) ? tokenVariable(op.slot) : deriveThemeToken(op.fallback, theme);
    case 'userBubbleFill':
      return tokenVariable(op.stem + (theme?.userBubbleFill ?? 'Fill'));
    case 'shadow':
      return op.candidates.find(({ slot }) => !slot || hasSlot(theme, slot))?.value ?? 'none';
    default:
      return op satisfies never;
  }
}

const hasSlot = (theme: Theme | undefined, slot: TokenKey) =>
  theme !== undefined && Object.hasOwn(theme.slots, slot);
