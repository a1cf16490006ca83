import { derivedTokenOps } from './derivedTokens.ts';
import { faded, levelTokens, ref } from './levelTokens.ts';
import type { SyntaxSlots } from './syntaxPalette.ts';
import { gitStates } from './tokenFamilies.ts';
import type { TokenDefinition, TokenKey } from './tokenOps.ts';

type Definitions = Readonly<Record<TokenKey, TokenDefinition>>;

export interface Theme {
  /** The base colours. Everything in `tokens` follows from them. */
  slots: Definitions;
  terminalAnsi: Definitions;
  tokens: Definitions;
  syntax: SyntaxSlots;
  /** Which of a colour's slots fills the user's messages, by the end of its name. */
  userBubbleFill: string;
}

const colors = {
  blue: '#7bafe9',
  cyan: '#81a1c1',
  green: '#3fa266',
  magenta: '#b48ead',
  orange: '#d08770',
  purple: '#9386f2',
  red: '#fc6b83',
  yellow: '#f1b467',
  brown: '#ae8968',
  danger: '#e34671',
  success: '#3fa266',
  warn: '#f1b467',
};
const colorVariants = ['Fill', 'FillBright', 'FillHover', 'FillPressed'].concat([
  'Foreground',
  'ForegroundBright',
  'ForegroundHover',
]);

const slots: Definitions = {
  sidebar: '#181818',
  chrome: '#141414',
  pane: '#181818',
  elevated: ref('pane'),
  base: '#f0f0f0',
  accent: '#599ce7',
  accentFill: ref('accent'),
  accentForegroundBright: ref('accent'),
  foreground: ref('base'),
  focus: '#f0f0f0',
  onPrimary: '#191c22',
  brand: '#f54e00',
  ...colors,
  ...Object.fromEntries(
    Object.keys(colors).flatMap((color) => colorVariants.map((variant) => [color + variant, ref(color)])),
  ),
  added: '#70b489',
  modified: '#f1b467',
  removed: '#fc6b83',
  untracked: '#88c0d0',
  ...Object.fromEntries(gitStates.map((state) => [`${state}ForegroundBright`, ref(state)])),
  diffAddedLineBackground: '#3fa26633',
  diffAddedTextBackground: '#3fa26622',
  diffRemovedLineBackground: '#b8004933',
  diffRemovedTextBackground: '#b8004922',
  shadowPrimary: '#0003',
  specularPrimary: '#ffffff1f',
  specularSecondary: '#ffffff08',
  specularTertiary: '#ffffff05',
  specularQuaternary: '#ffffff03',
  bgMedia: '#000000b8',
  bgMediaHover: '#0000008a',
  strokeMedia: '#ffffff1f',
  textMedia: '#fff',
  strokeControlDivider: '#00000029',
};

const terminalAnsi: Definitions = {
  black: '#242424',
  red: '#fc6b83',
  green: '#3fa266',
  yellow: '#d2943e',
  blue: '#81a1c1',
  magenta: '#b48ead',
  cyan: '#88c0d0',
  white: '#f0f0f0',
  brightBlack: '#f0f0f099',
  brightRed: '#fc6b83',
  brightGreen: '#70b489',
  brightYellow: '#f1b467',
  brightBlue: '#87a6c4',
  brightMagenta: '#b48ead',
  brightCyan: '#88c0d0',
  brightWhite: '#f0f0f0',
};

const syntax: SyntaxSlots = {
  syntaxBackground: '#181818',
  syntaxForeground: '#d6d6dd',
  syntaxComment: '#e4e4e491',
  syntaxConstant: '#f8c762',
  syntaxFunction: '#efb080',
  syntaxKeyword: '#82d2ce',
  syntaxLink: '#87c3ff',
  syntaxNumber: '#ebc88c',
  syntaxParameter: '#d6d6dd',
  syntaxPunctuation: '#d6d6dd',
  syntaxString: '#e394dc',
  syntaxStringExpression: '#e394dc',
};

const mixes: Definitions = {
  bgActive: faded('base', 16),
  bgFocused: faded('base', 22),
  bgInputField: faded('base', 3),
  bgNeutralPrimary: { op: 'mixTwo', k1: 'base', p1: 40, k2: 'pane' },
  bgSearchMatch: faded('yellow', 22),
  bgSearchMatchCurrent: faded('yellow', 32),
  textOnPrimarySecondary: faded('onPrimary', 74),
  iconOnPrimarySecondary: faded('onPrimary', 66),
  strokeControlDividerMonochrome: faded('pane', 16),
  strokeFocused: faded('focus', 15),
  scrollbarThumbBackground: faded('base', 14),
  scrollbarThumbHoverBackground: faded('base', 22),
  scrollbarThumbActiveBackground: faded('base', 26),
  terminalSelectionBackground: faded('base', 12),
  editorBracketMatchBackground: faded('success', 22),
  editorBracketMatchBorder: faded('base', 52),
  editorFindMatchBackground: faded('warn', 72),
  editorFindMatchHighlightBackground: faded('warn', 32),
  editorInactiveSelectionBackground: faded('accent', 30),
  editorSelectionBackground: faded('accent', 42),
  editorSelectionHighlightBackground: faded('accent', 32),
  editorIndentGuideBackground: faded('base', 22),
  editorIndentGuideActiveBackground: faded('base', 40),
  editorLineHighlightBackground: faded('base', 8),
  editorWhitespaceForeground: faded('base', 22),
};

const [shadow, softShadow] = ['var(--mivren-shadow-secondary)', 'var(--mivren-shadow-tertiary)'];

const shadows: Definitions = {
  shadowSecondary: faded('shadowPrimary', 60),
  shadowTertiary: faded('shadowPrimary', 30),
  shadowWorkbench: '0 0 8px 2px color-mix(in srgb, var(--mivren-shadow-primary) 40%, transparent)',
  scrollbarShadow: ref('shadowPrimary'),
  boxShadowBase: '0 0 8px 2px var(--mivren-shadow-primary)',
  boxShadowSm: `0 2px 8px 0 ${shadow}`,
  boxShadowSoft: `0 0 8px 2px ${softShadow}`,
  boxShadowPopup: `0 3px 8px ${shadow}, 0 2px 5px ${shadow}, 0 1px 1px ${shadow}`,
  boxShadowLg: `inset 0 0 4px 0 #ffffff0d, 0 0 3px ${shadow}, 0 16px 24px ${softShadow}`,
  boxShadowXl: `inset 0 0 4px 0 #ffffff0d, 0 0 6px 8px ${shadow}, 0 24px 16px 6px ${softShadow}`,
  boxShadowWorkbench:
    '0 0 8px 2px color-mix(in srgb, var(--vscode-widget-shadow, transparent) 40%, transparent)',
};

/** Editors that embed a page can supply their own values for these. */
const surroundings: Definitions = {
  buttonBackground: 'var(--vscode-button-background)',
  buttonForeground: 'var(--vscode-button-foreground)',
  buttonHoverBackground: 'var(--vscode-button-hoverBackground)',
  focusRingColor: ref('strokeFocusRing'),
  focusRingWidth: '2px',
  focusRingOffset: '2px',
  fontFamilyMono:
    'var(--monaco-monospace-font, ui-monospace, SFMono-Regular, Menlo, Monaco, Consolas, "Liberation Mono", "Courier New", monospace)',
  fontFamilySans:
    'var(--mivren-font-family, var(--vscode-font-family, -apple-system, BlinkMacSystemFont, "Segoe UI", sans-serif))',
  scrollbarHorizontalSize: 'var(--vscode-editor-scrollbar-horizontal-size, 12px)',
  scrollbarVerticalSize: 'var(--vscode-editor-scrollbar-vertical-size, 14px)',
};

export const darkTheme: Theme = {
  slots,
  terminalAnsi,
  syntax,
  userBubbleFill: 'Fill',
  tokens: { ...levelTokens, ...derivedTokenOps(), ...mixes, ...shadows, ...surroundings },
};
