import { designHalf, designPivot } from '../design/space.ts';
import { eyeFill } from '../design/paint.ts';
import type { MarkComposite, MascotAppearance } from '../model.ts';
import { drawing, element, opacityAttribute, type SvgElement } from './element.ts';
import { bodyFill } from './fills.ts';
import { loopPath, rounded, short } from './numbers.ts';
import { partElement } from './partElement.ts';

/** The drawing of a flat mark that changes its shape or melts into a glyph. */
export function markDocument(
  mark: MarkComposite,
  appearance: MascotAppearance,
  id: string,
  displaySize = mark.size,
): SvgElement {
  const { fill, definitions: light } = bodyFill(id, appearance);
  const definitions = [...light];
  const pivot = mark.size / 2 + (designPivot - designHalf) * mark.markScale;
  const layers = [
    ...glyphLayer(mark, appearance.ink, fill),
    bodyLayer(mark, appearance, id, fill, definitions),
  ];
  const zoomed =
    mark.zoom === 1 ? layers : [element('g', { transform: scaleAbout(pivot, pivot, mark.zoom) }, layers)];
  return drawing(mark.size, id, displaySize, [element('defs', {}, definitions), ...zoomed]);
}

function bodyLayer(
  mark: MarkComposite,
  appearance: MascotAppearance,
  id: string,
  fill: string,
  definitions: SvgElement[],
): SvgElement {
  const body = loopPath(mark.body);
  const paint = eyeFill(appearance);
  const eyes = mark.eyes.map((loop) => element('path', { d: loopPath(loop), fill: paint ?? '#000' }));
  const layers: SvgElement[] = [];
  if (paint === null && eyes.length > 0) {
    const everything = element('rect', { width: mark.size, height: mark.size, fill: '#fff' });
    const area = { maskUnits: 'userSpaceOnUse', x: 0, y: 0, width: mark.size, height: mark.size };
    definitions.push(element('mask', { id: `${id}-holes`, ...area }, [everything, ...eyes]));
    layers.push(element('path', { d: body, fill, mask: `url(#${id}-holes)` }));
  } else {
    layers.push(element('path', { d: body, fill }));
    if (eyes.length > 0) {
      definitions.push(element('clipPath', { id: `${id}-body` }, [element('path', { d: body })]));
      layers.push(element('g', { 'clip-path': `url(#${id}-body)` }, eyes));
    }
  }

  if (mark.paintedOpacity > 0) {
    for (const painted of mark.painted) {
      const d = painted.loops.map(loopPath).join('');
      layers.push(element('path', { d, fill: painted.fill, ...opacityAttribute(mark.paintedOpacity) }));
    }
  }
  return element('g', headMotion(mark), layers);
}

function headMotion({ head, center: [cx, cy] }: MarkComposite): SvgElement['attributes'] {
  if (!head) return {};
  const [dx, dy] = head.translate;
  const transform = [
    `translate(${short(cx + dx)} ${short(cy + dy)})`,
    `rotate(${short(head.rotation)})`,
    `scale(${rounded(head.scale, 5)})`,
    `translate(${short(-cx)} ${short(-cy)})`,
  ].join(' ');
  return { transform, ...opacityAttribute(head.opacity) };
}

function glyphLayer({ parts, size, markScale }: MarkComposite, ink: string, fill: string): SvgElement[] {
  if (parts.length === 0) return [];
  const transform = `translate(${short(size / 2)} ${short(size / 2)}) scale(${rounded(markScale, 5)}) translate(${-designHalf} ${-designHalf})`;
  // A straight stroke has no box for the soft light to lie in.
  const drawn = parts.map((part) => partElement(part, part.type === 'stroke' ? ink : fill));
  return [element('g', { transform }, drawn)];
}

const scaleAbout = (x: number, y: number, factor: number) =>
  `translate(${short(x)} ${short(y)}) scale(${rounded(factor, 5)}) translate(${short(-x)} ${short(-y)})`;
