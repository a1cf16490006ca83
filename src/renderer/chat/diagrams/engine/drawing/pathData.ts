import { between, ORIGIN, type Point, pairsOf } from '../geometry.ts';

export interface PathCommand {
  letter: string;
  numbers: number[];
}

const EIGHTHS = [1, 2, 3, 4, 5, 6, 7, 8].map((eighth) => eighth / 8);
const NUMBERS_A_SEGMENT: Record<string, number> = { H: 1, V: 1, C: 6, Q: 4, A: 7 };

/** Absolute commands only, which is all that the engine writes. */
export function parsePathData(d: string): PathCommand[] {
  const commands: PathCommand[] = [];
  for (const [token, letter] of d.matchAll(/([A-DF-Z])|-?(?:\d+\.?\d*|\.\d+)(?:[eE][-+]?\d+)?/g))
    if (letter) commands.push({ letter, numbers: [] });
    else commands.at(-1)?.numbers.push(Number(token));
  return commands;
}

/** A line of points for each subpath. */
export function flattenPath(commands: readonly PathCommand[]): Point[][] {
  const lines: Point[][] = [];
  let current = ORIGIN;
  for (const { letter, numbers } of commands) {
    const count = NUMBERS_A_SEGMENT[letter] ?? 2;
    for (let start = 0; start + count <= numbers.length; start += count) {
      if (lines.length === 0 || (letter === 'M' && start === 0)) lines.push([]);
      const points = segmentPoints(letter, current, numbers.slice(start, start + count));
      lines.at(-1)?.push(...points);
      current = points.at(-1) ?? current;
    }
  }
  return lines;
}

function segmentPoints(letter: string, from: Point, numbers: readonly number[]): Point[] {
  const [a = 0, b = 0, c = 0, d = 0, e = 0, f = 0, g = 0] = numbers;
  const curve = (...controls: Point[]) => EIGHTHS.map((t) => bezierPoint([from, ...controls], t));
  switch (letter) {
    case 'H':
      return [{ x: a, y: from.y }];
    case 'V':
      return [{ x: from.x, y: a }];
    case 'Q':
      return curve({ x: a, y: b }, { x: c, y: d });
    case 'C':
      return curve({ x: a, y: b }, { x: c, y: d }, { x: e, y: f });
    case 'A':
      return arcPoints(from, { x: f, y: g }, { x: Math.abs(a), y: Math.abs(b) }, d !== 0, e !== 0);
    default:
      return [{ x: a, y: b }];
  }
}

const bezierPoint = (points: readonly Point[], t: number): Point =>
  points.length > 1
    ? bezierPoint(
        pairsOf(points).map(([a, b]) => between(a, b, t)),
        t,
      )
    : (points[0] ?? ORIGIN);

/** The conversion from endpoint to centre form of the SVG standard, without rotation. */
function arcPoints(from: Point, to: Point, radii: Point, isLarge: boolean, isClockwise: boolean): Point[] {
  const [hx, hy] = [(from.x - to.x) / 2, (from.y - to.y) / 2];
  if (radii.x === 0 || radii.y === 0 || (hx === 0 && hy === 0)) return [to];
  const growth = Math.max(1, Math.hypot(hx / radii.x, hy / radii.y));
  const [rx, ry] = [radii.x * growth, radii.y * growth];
  const spread = (rx * hy) ** 2 + (ry * hx) ** 2;
  const factor =
    Math.sqrt(Math.max(0, ((rx * ry) ** 2 - spread) / spread)) * (isLarge === isClockwise ? -1 : 1);
  const centre = { x: to.x + hx + (factor * rx * hy) / ry, y: to.y + hy - (factor * ry * hx) / rx };
  const angleOf = ({ x, y }: Point) => Math.atan2((y - centre.y) / ry, (x - centre.x) / rx);
  const start = angleOf(from);
  let sweep = angleOf(to) - start;
  if (isClockwise && sweep < 0) sweep += 2 * Math.PI;
  if (!isClockwise && sweep > 0) sweep -= 2 * Math.PI;
  return EIGHTHS.map((t) => ({
    x: centre.x + rx * Math.cos(start + sweep * t),
    y: centre.y + ry * Math.sin(start + sweep * t),
  }));
}
