import { createIcon, type IconComponent, type IconDrawing } from './createIcon.tsx';
import { fills } from './filledGlyphs.ts';
import { outlines } from './glyphs.ts';

export type IconName = keyof typeof outlines | keyof typeof fills;
export type IconVariant = 'outline' | 'filled';

const made = new Map<string, IconComponent>();

/** A glyph that has no solid form, such as an arrow, is drawn in lines either way. */
export function namedIcon(name: IconName, variant: IconVariant = 'outline'): IconComponent {
  const id = `${name}:${variant}`;
  let icon = made.get(id);
  if (!icon) {
    // Large icons would look heavy with the line that small ones need.
    const drawings = { 16: drawingOf(name, variant, 2), 24: drawingOf(name, variant, 1.75) };
    icon = createIcon(name, `Icon(${name})`, drawings);
    made.set(id, icon);
  }
  return icon;
}

export const isIconName = (name: string): name is IconName =>
  Object.hasOwn(outlines, name) || Object.hasOwn(fills, name);

function drawingOf(name: IconName, variant: IconVariant, lineWidth: number): IconDrawing {
  const outline = name in outlines ? outlines[name as keyof typeof outlines] : undefined;
  const fill = name in fills ? fills[name as keyof typeof fills] : undefined;
  const isSolid = fill !== undefined && (variant === 'filled' || outline === undefined);
  const paint: Record<string, string> = isSolid
    ? { d: fill, 'fill-rule': 'evenodd' }
    : { d: outline ?? '', ...line(lineWidth) };
  return { viewBox: '0 0 24 24', shapes: [['path', paint]] };
}

const line = (width: number) => ({
  fill: 'none',
  stroke: 'currentColor',
  'stroke-width': String(width),
  'stroke-linecap': 'round',
  'stroke-linejoin': 'round',
});

const directional: ReadonlySet<string> = new Set<IconName>([
  'arrow-elbow-down-right',
  'arrow-left',
  'arrow-right',
  'arrow-right-up',
  'arrow-u-up-left',
  'arrow-u-up-right',
  'chevron-left',
  'chevron-right',
  'layout-sidebar-left',
  'layout-sidebar-right',
  'link-external',
  'list-bullets',
  'list-checks',
  'list-todo',
  'list-todo-subtask',
  'paperplane',
  'quote',
  'reply',
  'speaker',
]);

/** Icons that point along the line of text turn round where text runs from right to left. */
export const isDirectional = (iconId: string): boolean => directional.has(iconId);
