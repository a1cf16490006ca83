import type { AuthorStyle } from '../styles/authorStyles.ts';
import { element, joinMarkup, type Markup, path, withoutClass } from '../svgWriter.ts';
import { MARKER_CLASS } from './markers.ts';

/** Edges are drawn this much wider than they are declared: a line of 1 looks faint at a slant. */
export const EDGE_WIDTH_OFFSET = 0.25;

export function drawStyledEdge(d: string, markers: Markup, style: AuthorStyle = {}, isThick = false): Markup {
  if (style.stroke === 'none' || style.stroke === 'transparent') return joinMarkup();
  const declared = isThick ? '2.5' : (style['stroke-width'] ?? '1');
  const plain = Number(declared.replace(/px$/, ''));
  const width = Number.isNaN(plain) || plain === 1 ? undefined : plain + EDGE_WIDTH_OFFSET;
  const declarations = [
    Number.isNaN(plain) && `stroke-width:calc(${declared} + ${EDGE_WIDTH_OFFSET}px)`,
    style.opacity && `opacity:${style.opacity}`,
    style['stroke-opacity'] && `stroke-opacity:${style['stroke-opacity']}`,
  ].filter(Boolean);
  const edge = joinMarkup(path(d), withoutClass(markers, MARKER_CLASS));
  if (width === undefined && declarations.length === 0) return edge;
  return element('g', { 'stroke-width': width, style: declarations.join(';') || undefined }, edge);
}
