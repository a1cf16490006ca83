import { avatarColors } from '../../../../foundation/model/bots/avatarColors.ts';

/** The colours a Bot can have, as a page's theme names them. */
export const botColors = avatarColors;

export type BotColor = (typeof botColors)[number];

/** For pictures that leave the page, where no theme reaches. */
export const botInks: Readonly<Record<BotColor, { light: string; dark: string }>> = {
  purple: { light: '#8b7af0', dark: '#9386f2' },
  blue: { light: '#3f8ae0', dark: '#7bafe9' },
  cyan: { light: '#4c9ab8', dark: '#81a1c1' },
  green: { light: '#37a468', dark: '#3fa266' },
  yellow: { light: '#e8a838', dark: '#f1b467' },
  orange: { light: '#e08058', dark: '#d08770' },
  red: { light: '#f0607f', dark: '#fc6b83' },
  magenta: { light: '#bd6fb3', dark: '#b48ead' },
};

/** The ink of a Bot in a page: it follows the theme. */
export const themeInk = (color: BotColor) => `var(--mivren-bg-${color}-bright)`;
