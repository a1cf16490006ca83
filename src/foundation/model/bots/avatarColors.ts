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

export const isAvatarColor = (value: string): boolean => avatarColors.some((color) => color === value);
