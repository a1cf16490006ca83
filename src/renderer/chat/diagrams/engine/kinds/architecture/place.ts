import { boxOf, type Frame, ORIGIN, type Point } from '../../geometry.ts';
import type { TextBlock } from '../../text/runs.ts';
import { layoutGrid, stepBetween, type Tie } from './layout.ts';
import type { ArchitectureEdge, Part } from './parse.ts';

export const TILE = 56;
export const TEXT_GAP = 5;
export const HEADER_ICON_SIZE = 16;
const GROUP_PADDING = 16;
const HEADER = 16;

/** A part with its text, where it stands. The middle of a service is that of its tile. */
export interface PlacedPart extends Part {
  text: TextBlock;
  frame: Frame;
}

export function placeParts(
  parts: ReadonlyMap<string, Part & { text: TextBlock }>,
  edges: readonly ArchitectureEdge[],
  gap: Point,
): Map<string, PlacedPart> {
  const placed = new Map<string, PlacedPart>();

  /** What the service is to the group: itself, or the inner group in which it lies. */
  function memberOf(group: string | undefined, id: string): string | undefined {
    const parent = parts.get(id)?.parent;
    return parent === group ? id : parent && memberOf(group, parent);
  }

  function arrange(group: string | undefined) {
    const members = [...parts.values()]
      .filter(({ parent }) => parent === group)
      .map((part) => {
        const inner = part.sort === 'group' ? arrange(part.id) : undefined;
        return { part, inner, id: part.id, ...sizeOf(part, inner) };
      });
    const ties = edges.flatMap((edge): Tie[] => {
      const [from, to] = [memberOf(group, edge.from.id), memberOf(group, edge.to.id)];
      return from && to && from !== to ? [[from, to, stepBetween(edge)]] : [];
    });
    const { centres, ...size } = layoutGrid(members, ties, gap);
    function putAt({ x, y }: Point): void {
      for (const { part, inner, w, h } of members) {
        const centre = centres.get(part.id) ?? ORIGIN;
        const frame = { x: x + centre.x, y: y + centre.y, w, h };
        placed.set(part.id, { ...part, frame });
        inner?.putAt({ x: frame.x - inner.w / 2, y: boxOf(frame).top + GROUP_PADDING + HEADER });
      }
    }
    return { ...size, putAt };
  }
  arrange(undefined).putAt(ORIGIN);
  return placed;
}

function sizeOf({ sort, text }: Part & { text: TextBlock }, inner?: { w: number; h: number }) {
  if (inner)
    return {
      w: Math.max(inner.w, text.width + HEADER_ICON_SIZE + 6, TILE) + 2 * GROUP_PADDING,
      h: inner.h + 2 * GROUP_PADDING + HEADER,
    };
  // As much room above the tile as its text takes below.
  return sort === 'junction'
    ? { w: 0, h: 0 }
    : { w: Math.max(TILE, text.width), h: TILE + 2 * (text.height + TEXT_GAP) };
}
