const types = [
  'image/png',
  'image/jpeg',
  'image/gif',
  'image/webp',
  'image/avif',
  'image/bmp',
  'image/x-icon',
];

/** Other pictures need the system's help, which only some systems give. */
export const isShownByPages = (type: string | null): type is string => types.includes(type ?? '');
