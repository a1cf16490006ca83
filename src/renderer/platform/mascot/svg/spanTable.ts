import { clamp } from '../../../../foundation/clamp.ts';
import { designHalf } from '../design/space.ts';
import { boundsOf, edgesOf, type Loop } from '../geometry/polygons.ts';
import { mix2, type Vec2 } from '../geometry/vectors.ts';

export interface SpanTable {
  top: number;
  bottom: number;
  /** The free width around the design's middle at a height. */
  spanAt: (y: number) => Vec2;
  /** The outline's whole width at a height. */
  outerAt: (y: number) => Vec2;
}

/** How wide a closed outline in design units is at each height. */
export function outlineSpanTable(outline: Loop, rows = 160): SpanTable {
  const { top, bottom } = boundsOf(outline);
  const inner: Vec2[] = [];
  const outer: Vec2[] = [];
  for (let row = 0; row < rows; row++) {
    const y = top + ((bottom - top) * (row + 0.5)) / rows;
    const crossings: number[] = [];
    for (const [[ax, ay], [bx, by]] of edgesOf(outline)) {
      if (ay <= y !== by <= y) crossings.push(ax + ((y - ay) / (by - ay)) * (bx - ax));
    }
    const left = crossings.filter((x) => x <= designHalf);
    const right = crossings.filter((x) => x > designHalf);
    inner.push([orCentre(Math.max(...left)), orCentre(Math.min(...right))]);
    outer.push([orCentre(Math.min(...crossings)), orCentre(Math.max(...crossings))]);
  }

  const lookUp = (spans: readonly Vec2[]) => (y: number) => {
    const place = clamp(((y - top) / (bottom - top)) * rows - 0.5, 0, rows - 1);
    const row = Math.floor(place);
    const above = spans[row] ?? [designHalf, designHalf];
    return mix2(above, spans[row + 1] ?? above, place - row);
  };
  return { top, bottom, spanAt: lookUp(inner), outerAt: lookUp(outer) };
}

const orCentre = (x: number) => (Number.isFinite(x) ? x : designHalf);
