/** The colours a Bot can have, in the order in which a picker offers them. */
export const avatarColors = [
  'purple',
  'blue',
  'cyan',
  'green',
  'yellow',
  'orange',
  'red',
  'magenta',
] as const;

export type AvatarColor = (typeof avatarColors)[number];

/** For pictures outside of a page, where no theme reaches. */
export const avatarInks: Readonly<Record<AvatarColor, { light: string; dark: string }>> = {
  purple: { light: '#8b7af0', dark: '#9386f2' },
  blue: { light: '#3f8ae0', dark: '#7bafe9' },
  cyan: { light: '#4c9ab8', dark: '#81a1c1' },
  green: { light: '#37a468', dark: '#3fa266' },
  yellow: { light: '#e8a838', dark: '#f1b467' },
  orange: { light: '#e08058', dark: '#d08770' },
  red: { light: '#f0607f', dark: '#fc6b83' },
  magenta: { light: '#bd6fb3', dark: '#b48ead' },
};

export const isAvatarColor = (value: string): boolean => avatarColors.some((color) => color === value);
