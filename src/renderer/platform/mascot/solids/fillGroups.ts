import type { PaintedPath } from '../model.ts';

/** Gathers pieces of one fill into one path. */
export class FillGroups {
  #groups = new Map<string, string>();

  add(fill: string, d: string): void {
    this.#groups.set(fill, (this.#groups.get(fill) ?? '') + d);
  }

  paths(): PaintedPath[] {
    return [...this.#groups].map(([fill, d]) => ({ d, fill }));
  }
}
