import { sumOf } from '../../../../../../foundation/sumOf.ts';
import { CHART_WIDTH } from '../../drawing.ts';
import type { Point } from '../../geometry.ts';
import type { ArchitectureEdge, Side } from './parse.ts';

// An edge says on which side of a service the other one lies. So the members of a group go into a grid, each beside
// the one that it is tied to, and a group is a single member of the grid around it.

export interface Member {
  id: string;
  w: number;
  h: number;
}

/** Ties two members of one grid. */
export type Tie = [from: string, to: string, step: Point];

export const OUTWARDS: Record<Side, Point> = {
  T: { x: 0, y: -1 },
  B: { x: 0, y: 1 },
  L: { x: -1, y: 0 },
  R: { x: 1, y: 0 },
};

/** The step from one end's cell to the other's. If both sides face the same way, it goes at a right angle to that. */
export function stepBetween({ from, to }: Pick<ArchitectureEdge, 'from' | 'to'>): Point {
  const [a, b] = [OUTWARDS[from.side], OUTWARDS[to.side]];
  const step = { x: Math.sign(a.x - b.x), y: Math.sign(a.y - b.y) };
  return step.x || step.y ? step : { x: Math.abs(a.y), y: Math.abs(a.x) };
}

/** Gives the centres, and the size of the whole, whose top left corner is the origin. */
export function layoutGrid(members: readonly Member[], ties: readonly Tie[], gap: Point) {
  const centres = new Map<string, Point>();
  const size = { w: 0, h: 0 };
  let [left, top] = [0, 0];
  for (const cells of componentsOf(members, ties)) {
    const block = spaceOut(members, cells, gap);
    if (left > 0 && left + block.w > CHART_WIDTH) [left, top] = [0, size.h + gap.y];
    for (const [id, { x, y }] of block.centres) centres.set(id, { x: left + x, y: top + y });
    size.w = Math.max(size.w, left + block.w);
    size.h = Math.max(size.h, top + block.h);
    left += block.w + gap.x;
  }
  return { ...size, centres };
}

/** The cells of members that are tied together, one map for each such set. */
function componentsOf(members: readonly Member[], ties: readonly Tie[]): Map<string, Point>[] {
  const neighbours = Map.groupBy(
    ties.flatMap(([from, to, { x, y }]) => [
      { from, to, step: { x, y } },
      { from: to, to: from, step: { x: -x, y: -y } },
    ]),
    ({ from }) => from,
  );
  const placed = new Set<string>();
  return members.flatMap(({ id }) => {
    if (placed.has(id)) return [];
    const cells = new Map([[id, { x: 0, y: 0 }]]);
    const taken = new Set(['0 0']);
    // The map grows while it is walked through.
    for (const [near, cell] of cells)
      for (const { to, step } of neighbours.get(near) ?? []) {
        if (cells.has(to)) continue;
        const free = freeCellAt({ x: cell.x + step.x, y: cell.y + step.y }, step, taken);
        taken.add(`${free.x} ${free.y}`);
        cells.set(to, free);
      }
    for (const member of cells.keys()) placed.add(member);
    return [cells];
  });
}

/** The wished cell or, if that is taken, the nearest free one beside the way that leads there. */
function freeCellAt(wished: Point, step: Point, taken: ReadonlySet<string>): Point {
  const aside = step.x === 0 ? { x: 1, y: 0 } : { x: 0, y: 1 };
  for (let distance = 0; ; distance = distance > 0 ? -distance : 1 - distance) {
    const cell = { x: wished.x + aside.x * distance, y: wished.y + aside.y * distance };
    if (!taken.has(`${cell.x} ${cell.y}`)) return cell;
  }
}

/** Each column is as wide as its widest member, each row as high as its highest. */
function spaceOut(members: readonly Member[], cells: ReadonlyMap<string, Point>, gap: Point) {
  const own = members.flatMap((member) => {
    const cell = cells.get(member.id);
    return cell ? { ...member, cell } : [];
  });
  function spread(axis: 'x' | 'y', side: 'w' | 'h') {
    const lines = [...Map.groupBy(own, ({ cell }) => cell[axis])].sort(([a], [b]) => a - b);
    const sizes = lines.map(([, line]) => Math.max(...line.map((member) => member[side])));
    const middles = lines.map(([place], index): [number, number] => [
      place,
      sumOf(sizes.slice(0, index)) + index * gap[axis] + (sizes[index] ?? 0) / 2,
    ]);
    return { middles: new Map(middles), total: sumOf(sizes) + (sizes.length - 1) * gap[axis] };
  }
  const [columns, rows] = [spread('x', 'w'), spread('y', 'h')];
  return {
    w: columns.total,
    h: rows.total,
    centres: own.map(({ id, cell }): [string, Point] => [
      id,
      { x: columns.middles.get(cell.x) ?? 0, y: rows.middles.get(cell.y) ?? 0 },
    ]),
  };
}
