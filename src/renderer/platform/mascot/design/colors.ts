import { avatarColors, avatarInks } from '../../../../foundation/model/bots/avatarColors.ts';

/** The colours a Bot can have, as a page's theme names them. */
export const botColors = avatarColors;

export type BotColor = (typeof botColors)[number];

export const botInks = avatarInks;

/** The ink of a Bot in a page: it follows the theme. */
export const themeInk = (color: BotColor) => `var(--mivren-bg-${color}-bright)`;
