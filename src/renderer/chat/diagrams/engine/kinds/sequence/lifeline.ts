import type { Figure } from '../../drawing/figure.ts';
import { drawMarker } from '../../drawing/markers.ts';
import { type Box, boxAround, boxOf } from '../../geometry.ts';
import { ink, tintedSurface } from '../../palette.ts';
import { type Content, coordinates, element, movedTo, path, rect } from '../../svgWriter.ts';

export type Lifeline = ReturnType<typeof createLifeline>;

const BAR_WIDTH = 8;

/** A participant's head, its line, and the bars on the line while it is active. */
export function createLifeline(head: Figure, x: number) {
  const starts: number[] = [];
  const bars: Box[] = [];
  let headY = -head.h / 2;
  let endY: number | undefined;

  function deactivate(y: number): void {
    const top = starts.pop();
    const left = x + ((starts.length - 1) * BAR_WIDTH) / 2;
    if (top !== undefined)
      bars.unshift({ left, right: left + BAR_WIDTH, top, bottom: Math.max(y, top + BAR_WIDTH) });
  }

  return {
    x,
    head,
    activate: (y: number) => void starts.push(y),
    deactivate,
    beginAt: (y: number) => void (headY = y),
    endAt: (y: number) => void (endY = y),
    /** Where a message on that side meets the lifeline. */
    edgeX: (side: number) => (starts.length === 0 ? x : x + ((starts.length - 1 + side) * BAR_WIDTH) / 2),
    finish(bottom: number): { content: Content; bounds: Box } {
      const y = endY ?? bottom;
      while (starts.length > 0) deactivate(y);
      return {
        content: [
          path(coordinates`M${x} ${headY}V${y}`, { stroke: ink.border }),
          bars.map((bar) => rect(bar, { rx: 2, ...tintedSurface(ink.accent) })),
          endY !== undefined &&
            element(
              'g',
              { stroke: ink.muted, 'stroke-width': 1.5 },
              drawMarker('arrow_cross', { x, y: y + 4 }, { x: 0, y: 1 }, 'none'),
            ),
          movedTo({ x, y: headY }, head.content),
        ],
        bounds: boxAround([boxOf({ x, y: headY, w: head.w, h: head.h }), { x, y }]),
      };
    },
  };
}
