import { ref } from './levelTokens.ts';
import { gitStates, paletteColors, slotStem, statusColors, tokenKey } from './tokenFamilies.ts';
import type { TokenKey, TokenOp } from './tokenOps.ts';

type Ops = Record<TokenKey, TokenOp>;

/** How a filled surface answers the pointer. */
const hovers: Readonly<Record<string, TokenOp>> = {
  accent: { op: 'mixTwo', k1: 'base', p1: 10, k2: 'accentFill' },
  danger: { op: 'mixBlackRef', ref: 'dangerFill', colorPercent: 85 },
  success: { op: 'mixWhiteRef', ref: 'successFill', colorPercent: 85 },
  warning: { op: 'mixTwoOklab', k1: 'base', p1: 10, k2: 'warnFill' },
};

const paletteHover = (color: string): TokenOp => ({
  op: 'mixRefs',
  ref1: tokenKey('bg', color, 'primary'),
  p1: 80,
  ref2: tokenKey('bg', color, 'secondary'),
});

/** Hovered, pressed and bright fills, and the text on them. */
function interaction(color: string): Ops {
  const fill = tokenKey('bg', color, 'primary');
  return {
    [`${fill}Hover`]: hovers[color] ?? paletteHover(color),
    [`${fill}Pressed`]: ref(color === 'accent' ? 'bgAccentHover' : `${fill}Hover`),
    [tokenKey('bg', color, 'bright')]: ref(
      color === 'accent' ? 'accentFill' : `${slotStem(color)}FillBright`,
    ),
    [tokenKey('text', color, 'primaryHover')]: ref(tokenKey('text', color, 'primary')),
    ...(color !== 'accent' && {
      [tokenKey('textOn', color)]: ref(color in hovers ? 'onPrimary' : 'pane'),
    }),
  };
}

const gitInteraction = (state: string): Ops => ({
  [tokenKey('bgGit', state, 'primaryHover')]: {
    op: 'themeSlot',
    slot: `${state}FillHover`,
    fallback: { op: 'mixTwo', k1: 'base', p1: 10, k2: state },
  },
  [tokenKey('bgGit', state, 'hover')]: ref(tokenKey('bgGit', state, 'primaryHover')),
});

/** Names for uses, by what they show. */
const aliases: Readonly<Record<TokenKey, readonly TokenKey[]>> = {
  accentFill: ['bgAccentPrimary'],
  accent: ['textAccentPrimary', 'textLinkActive', 'progressBarBackground', 'strokeFocusRing'],
  onPrimary: ['textOnPrimary', 'iconOnPrimary'],
  pane: ['bgEditor', 'bgInput', 'textInvert', 'editorGutterBackground'],
  chrome: ['bgChrome', 'terminalBackground'],
  elevated: ['bgElevated'],
  sidebar: ['bgSidebar'],
  diffAddedLineBackground: ['bgDiffInserted'],
  diffRemovedLineBackground: ['bgDiffRemoved'],
  bgAccentPrimary: ['bgAccent'],
  bgAccentPrimaryHover: ['bgAccentHover'],
  textAccentPrimary: ['textAccent'],
  textBluePrimary: ['textLink'],
  bgBlueSecondary: ['bgLinkHover'],
  textPrimary: ['textActive', 'textFocused', 'editorForeground', 'editorCursorForeground'].concat(
    ['editorLineNumberActiveForeground', 'editorWidgetForeground', 'terminalForeground'],
    ['buttonSecondaryForeground'],
  ),
  textSecondary: ['titlebarActiveForeground', 'commandCenterForeground', 'commandCenterActiveForeground'],
  textTertiary: [
    'titlebarInactiveForeground',
    'editorLineNumberForeground',
    'commandCenterInactiveForeground',
  ],
  textQuaternary: ['inputPlaceholderForeground', 'controlDisabledForeground'],
  bgSecondary: ['commandCenterActiveBackground', 'buttonSecondaryHoverBackground'],
  bgTertiary: ['toolbarHoverBackground', 'commandCenterBackground', 'buttonSecondaryBackground'],
  bgQuaternary: ['bgCard', 'bgInputSurface'],
  bgQuinary: ['controlDisabledBackground'],
  bgElevated: ['textCodeBlockBackground', 'editorWidgetBackground'],
  strokePrimary: ['commandCenterActiveBorder'],
  strokeSecondary: [
    'inputBorder',
    'editorWidgetBorder',
    'commandCenterBorder',
    'commandCenterInactiveBorder',
  ],
  strokeTertiary: ['controlDisabledBorder'],
  bgAccent: ['buttonPrimaryBackground'],
  bgAccentHover: ['buttonPrimaryHoverBackground'],
  bgAccentPrimaryPressed: ['buttonPrimaryActiveBackground'],
  textOnPrimary: ['buttonPrimaryForeground'],
};

const statusButton = (color: string): Ops => ({
  [tokenKey('button', color, 'background')]: ref(tokenKey('bg', color, 'primary')),
  [tokenKey('button', color, 'hoverBackground')]: ref(tokenKey('bg', color, 'primaryHover')),
  [tokenKey('button', color, 'activeBackground')]: ref(tokenKey('bg', color, 'primaryPressed')),
  [tokenKey('button', color, 'foreground')]: ref(tokenKey('textOn', color)),
  [tokenKey('button', color, 'softBackground')]: ref(tokenKey('bg', color, 'quaternary')),
  [tokenKey('button', color, 'softHoverBackground')]: ref(tokenKey('bg', color, 'tertiary')),
});

/** What follows from other tokens, the same way in every theme. */
export const derivedTokenOps = (): Ops =>
  Object.assign(
    {},
    ...['accent', ...paletteColors, ...statusColors].map(interaction),
    ...gitStates.map(gitInteraction),
    ...Object.entries(aliases).map(([key, names]) =>
      Object.fromEntries(names.map((name) => [name, ref(key)])),
    ),
    ...['accent', ...statusColors].map((color) => ({
      [tokenKey('control', color, 'hoverForeground')]: ref(tokenKey('text', color, 'primaryHover')),
    })),
    ...statusColors.map(statusButton),
  );
