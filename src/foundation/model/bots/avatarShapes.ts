/** The bodies a Bot can have at any time, in the order in which a picker offers them. */
export const standardAvatarShapes = [
  'blob',
  'pebble',
  'bean',
  'egg',
  'squircle',
  'tablet',
  'capsule',
  'cylinder',
  'hex',
  'gem',
  'crystal',
  'wedge',
  'shield',
  'dome',
  'arch',
  'cloud',
  'teardrop',
  'leaf',
  'square',
  'sparkle',
  'clover',
  'flower',
  'heart',
  'house',
  'star',
] as const;

/** A seasonal body. It stays valid all year; a picker offers it only while its gate is on. */
export const seasonalAvatarShape = {
  shape: 'pumpkin',
  gate: 'tamb_pumpkin_2026',
  pickerColor: 'orange',
} as const;

export const allAvatarShapes = [...standardAvatarShapes, seasonalAvatarShape.shape] as const;

export type AvatarShape = (typeof allAvatarShapes)[number];

/** The bodies that can still be told apart when they are tiny or few. */
export const plainAvatarShapes = [
  'blob',
  'pebble',
  'squircle',
  'tablet',
  'wedge',
  'hex',
  'cloud',
  'teardrop',
] as const satisfies readonly AvatarShape[];

const knownShapes: ReadonlySet<string> = new Set(allAvatarShapes);

export const isAvatarShape = (value: unknown): value is AvatarShape =>
  typeof value === 'string' && knownShapes.has(value);
