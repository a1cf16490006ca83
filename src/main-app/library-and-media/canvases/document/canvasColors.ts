import type { CanvasTheme } from '../../../../contracts/host/canvasAddress.ts';

const ROLES = ['accent', 'blue', 'cyan', 'green', 'magenta', 'orange', 'purple', 'red', 'yellow'] as const;
export type CanvasColorRole = (typeof ROLES)[number];

/** As the app's own theme has them: a canvas looks like a part of the app, but gets none of its styles. */
export interface CanvasColors {
  background: string;
  foreground: string;
  status: string;
  scrollbar?: string;
  /** A deep colour for text and fills, and a bright one for tints. */
  roles: Readonly<Record<CanvasColorRole, readonly [deep: string, bright: string]>>;
}

const same = (color: string) => [color, color] as const;

export const canvasColors: Readonly<Record<CanvasTheme, CanvasColors>> = {
  dark: {
    background: '#181818',
    foreground: '#f0f0f0',
    status: '#f0f0f099',
    scrollbar: '#f0f0f024',
    roles: {
      accent: same('#599ce7'),
      blue: same('#7bafe9'),
      cyan: same('#81a1c1'),
      green: same('#3fa266'),
      magenta: same('#b48ead'),
      orange: same('#d08770'),
      purple: same('#9386f2'),
      red: same('#fc6b83'),
      yellow: same('#f1b467'),
    },
  },
  light: {
    background: '#ffffff',
    foreground: '#141210',
    status: '#14121099',
    scrollbar: '#14121024',
    roles: {
      accent: ['#2b6cbf', '#2f78cc'],
      blue: ['#2262ac', '#3f8ae0'],
      cyan: ['#2c6a82', '#4c9ab8'],
      green: ['#1f7044', '#37a468'],
      magenta: ['#8f4486', '#bd6fb3'],
      orange: ['#a34b27', '#e08058'],
      purple: ['#6350c8', '#8b7af0'],
      red: ['#b32546', '#f0607f'],
      yellow: ['#85590d', '#e8a838'],
    },
  },
};

const faded = (color: string, percent: number) => `color-mix(in srgb, ${color} ${percent}%, transparent)`;

/** The tokens of a colour, by names such as `bg/red-primary`. */
function canvasThemeTokens(role: CanvasColorRole, theme: CanvasTheme): Record<string, string> {
  const [deep, bright] = canvasColors[theme].roles[role];
  return {
    [`bg/${role}-primary`]: deep,
    [`bg/${role}-primary-hover`]: faded(deep, 88),
    [`bg/${role}-primary-disabled`]: faded(deep, 40),
    [`bg/${role}-secondary`]: faded(bright, 22),
    [`bg/${role}-secondary-hover`]: faded(bright, 30),
    [`bg/${role}-secondary-disabled`]: faded(bright, 10),
    [`bg/${role}-bright`]: bright,
    [`fill/${role}-bubble-user`]: theme === 'dark' ? deep : bright,
    [`text/${role}-primary`]: deep,
    [`text/${role}-quaternary`]: faded(bright, 40),
    [`icon/${role}-primary`]: bright,
    [`border/${role}-primary`]: deep,
    [`border/${role}-quaternary`]: faded(bright, 12),
  };
}

/** All colours as variables, such as `--tamb-bg-red-primary`. */
export function canvasVariables(theme: CanvasTheme): string {
  const { background, foreground, status, roles } = canvasColors[theme];
  const values = {
    background,
    foreground,
    status,
    accent: roles.accent[0],
    ...Object.assign({}, ...ROLES.map((role) => canvasThemeTokens(role, theme))),
  } as Record<string, string>;
  return Object.entries(values)
    .map(([name, value]) => `--tamb-${name.replace('/', '-')}: ${value};`)
    .join(' ');
}
