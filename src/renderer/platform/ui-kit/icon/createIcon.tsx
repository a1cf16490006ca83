import { createElement, type ReactElement, type SVGProps } from 'react';

/** A tag and its attributes, named as in the document. */
export type IconShape = readonly [tag: string, attributes: Readonly<Record<string, string>>];

export interface IconDrawing {
  viewBox: string;
  shapes: readonly IconShape[];
}

/** The fine grid serves small icons, the wide one icons that stand alone. */
export type IconGrid = 16 | 24;

export interface IconGlyphProps extends SVGProps<SVGSVGElement> {
  /** In pixels. */
  size?: number;
  grid?: IconGrid;
  title?: string;
}

export interface IconComponent {
  (props: IconGlyphProps): ReactElement;
  displayName: string;
  iconId: string;
  drawings: Readonly<Record<IconGrid, IconDrawing>>;
}

export function createIcon(
  iconId: string,
  displayName: string,
  drawings: Readonly<Record<IconGrid, IconDrawing>>,
): IconComponent {
  const drawn: Partial<Record<IconGrid, ReactElement[]>> = {};

  function Glyph({ size = 16, grid = gridOf(size), title, children, ...attributes }: IconGlyphProps) {
    const isNamed = title || attributes['aria-label'] || attributes['aria-labelledby'];
    drawn[grid] ??= drawings[grid].shapes.map(drawShape);
    return (
      <svg
        width={size}
        height={size}
        viewBox={drawings[grid].viewBox}
        fill="currentColor"
        overflow="visible"
        {...(isNamed ? { role: 'img' } : { 'aria-hidden': true })}
        {...attributes}
      >
        {title && <title>{title}</title>}
        {drawn[grid]}
        {children}
      </svg>
    );
  }
  return Object.assign(Glyph, { displayName, iconId, drawings });
}

export const gridOf = (sizePx: number): IconGrid => (sizePx >= 20 ? 24 : 16);

export function drawShape([tag, attributes]: IconShape, index: number): ReactElement {
  const props = Object.entries(attributes).map(([name, value]) => [inReact(name), value]);
  return createElement(tag, { key: index, ...Object.fromEntries(props) });
}

const inReact = (attribute: string) =>
  attribute.replace(/-([a-z])/g, (_, letter: string) => letter.toUpperCase());
