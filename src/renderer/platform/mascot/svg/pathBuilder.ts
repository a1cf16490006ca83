import type { Vec2 } from '../geometry/vectors.ts';
import { short } from './numbers.ts';

export class SvgPathBuilder {
  d = '';

  move(x: number, y: number): this {
    return this.#append('M', x, y);
  }

  line(x: number, y: number): this {
    return this.#append('L', x, y);
  }

  curve(x1: number, y1: number, x2: number, y2: number, x: number, y: number): this {
    return this.#append('C', x1, y1, x2, y2, x, y);
  }

  /** Comes from `a` and leaves towards `c`, rounding off the corner at `b`. */
  corner(a: Vec2, b: Vec2, c: Vec2, radius: number): this {
    const start = towards(b, a, radius);
    const end = towards(b, c, radius);
    this.#append(this.d === '' ? 'M' : 'L', ...start);
    return this.#append('Q', ...b, ...end);
  }

  /** Runs around a centre; the path must already stand at the arc's start. */
  arc(cx: number, cy: number, rx: number, ry: number, from: number, to: number): this {
    const count = Math.max(1, Math.ceil(Math.abs(to - from) / (Math.PI / 2)));
    const sweep = (to - from) / count;
    const pull = (4 / 3) * Math.tan(sweep / 4);
    for (let piece = 0; piece < count; piece++) {
      const [start, end] = [from + piece * sweep, from + (piece + 1) * sweep];
      const [endX, endY] = [cx + rx * Math.cos(end), cy + ry * Math.sin(end)];
      this.curve(
        cx + rx * (Math.cos(start) - pull * Math.sin(start)),
        cy + ry * (Math.sin(start) + pull * Math.cos(start)),
        endX + pull * rx * Math.sin(end),
        endY - pull * ry * Math.cos(end),
        endX,
        endY,
      );
    }
    return this;
  }

  close(): string {
    return `${this.d}Z`;
  }

  #append(command: string, ...numbers: number[]): this {
    let before = command;
    for (const number of numbers) {
      this.d += before + short(number);
      before = ' ';
    }
    return this;
  }
}

function towards([x, y]: Vec2, [toX, toY]: Vec2, distance: number): Vec2 {
  const length = Math.hypot(toX - x, toY - y) || 1;
  return [x + ((toX - x) / length) * distance, y + ((toY - y) / length) * distance];
}
