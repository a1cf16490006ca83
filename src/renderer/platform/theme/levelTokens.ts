import {
  bgLevels,
  gitStates,
  levels,
  paletteColors,
  slotStem,
  statusColors,
  tokenKey,
} from './tokenFamilies.ts';
import type { TokenKey, TokenOp } from './tokenOps.ts';

type Ops = Record<TokenKey, TokenOp>;

export const ref = (key: TokenKey): TokenOp => ({ op: 'ref', ref: key });
export const faded = (key: TokenKey, percent: number): TokenOp => ({
  op: 'mixTransparent',
  ref: key,
  percent,
});

export interface StrokePercents {
  primary: number;
  secondary: number;
  tertiary: number;
  quaternary: number;
}

/** The neutral strokes, as strong as the percentages say. */
const strokeTokenOps = (percents: StrokePercents): Ops => ({
  strokePrimary: faded('base', percents.primary),
  strokeSecondary: faded('base', percents.secondary),
  strokeTertiary: faded('base', percents.tertiary),
  strokeQuaternary: faded('base', percents.quaternary),
  strokeTertiaryOpaque: { op: 'mixTwo', k1: 'base', p1: percents.tertiary, k2: 'chrome' },
  strokeHighContrast: faded('base', percents.primary),
  strokeHighContrastTertiary: faded('base', percents.tertiary),
});

/** One token a level, from `source`. "Full" is the source itself, a number its share. */
function family(words: string[], source: TokenKey, shares: readonly ('full' | number)[], full = source): Ops {
  const [first = '', ...more] = words;
  return Object.fromEntries(
    shares.map((share, at) => [
      tokenKey(first, ...more, bgLevels[at]!),
      share === 'full' ? ref(full) : faded(source, share),
    ]),
  );
}

const textShares = ['full', 78, 64, 40] as const;
const iconShares = ['full', 70, 56, 32] as const;
const strokeShares = [56, 32, 20, 12] as const;

const neutral: Ops = {
  ...family(['text'], 'base', ['full', 74, 60, 36]),
  ...family(['icon'], 'base', ['full', 66, 52, 28]),
  ...family(['bg'], 'base', [20, 14, 8, 6, 4]),
  ...strokeTokenOps({ primary: 20, secondary: 12, tertiary: 8, quaternary: 4 }),
  // Themes for high contrast show these; here they only keep their place.
  strokeHighContrast: faded('base', 0),
  strokeHighContrastTertiary: faded('base', 0),
};

const accent: Ops = {
  ...family(['text', 'accent'], 'accent', textShares),
  ...family(['icon', 'accent'], 'accentForegroundBright', iconShares),
  ...family(['bg', 'accent'], 'accent', ['full', 24, 12, 8, 4], 'accentFill'),
  strokeAccent: faded('accent', strokeShares[0]),
  ...Object.fromEntries(
    levels
      .slice(1)
      .map((level, at) => [tokenKey('stroke', 'accent', level), faded('accent', strokeShares[at + 1]!)]),
  ),
};

function colored(color: string, bgShares: readonly ('full' | number)[]): Ops {
  const stem = slotStem(color);
  return {
    ...family(['text', color], `${stem}Foreground`, textShares),
    ...family(['icon', color], `${stem}ForegroundBright`, iconShares),
    ...family(['bg', color], `${stem}FillBright`, bgShares, `${stem}Fill`),
  };
}

const git = (state: string): Ops => ({
  ...family(['text', 'git', state], state, textShares),
  ...family(['icon', 'git', state], `${state}ForegroundBright`, iconShares),
  ...family(['bg', 'git', state], state, ['full', 24, 12, 8]),
  [tokenKey('stroke', 'git', state)]: faded(state, 92),
  [tokenKey('stroke', 'git', state, 'secondary')]: faded(state, 32),
});

/** Text, icons, backgrounds and strokes at their levels, in every colour. */
export const levelTokens: Ops = Object.assign(
  {},
  neutral,
  accent,
  ...paletteColors.map((color) => ({
    ...colored(color, ['full', 12, 8, 6, 4]),
    ...family(['stroke', color], `${color}Fill`, strokeShares),
  })),
  ...statusColors.map((color) => colored(color, ['full', 20, 18, 10, 8])),
  ...gitStates.map(git),
);
