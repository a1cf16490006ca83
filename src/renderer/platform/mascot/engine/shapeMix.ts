import { advanceSpring, createSpring, settleSpring } from '../geometry/springs.ts';
import type { BodyKey } from '../model.ts';

interface WeightedBody {
  body: BodyKey;
  weight: number;
}

const changing = [13, 1] as const;

/** The bodies that a mascot has while it changes from one into another. */
export class ShapeMix {
  #body: BodyKey;
  #from: readonly WeightedBody[] = [];
  readonly #arrived = createSpring(1);

  constructor(body: BodyKey) {
    this.#body = body;
  }

  get isChanging(): boolean {
    return this.#from.length > 0;
  }

  setBody(body: BodyKey): void {
    if (body === this.#body) return;
    this.#from = this.bodies();
    this.#body = body;
    this.#arrived.x = 0;
    this.#arrived.velocity = 0;
  }

  advance(seconds: number): void {
    if (!this.isChanging) return;
    advanceSpring(this.#arrived, ...changing, seconds);
    if (this.#arrived.x > 0.997) this.settle();
  }

  settle(): void {
    settleSpring(this.#arrived);
    this.#from = [];
  }

  bodies(): WeightedBody[] {
    const weights = new Map<BodyKey, number>();
    const add = (body: BodyKey, weight: number) => weights.set(body, (weights.get(body) ?? 0) + weight);
    for (const { body, weight } of this.#from) add(body, weight * (1 - this.#arrived.x));
    add(this.#body, this.#arrived.x);
    // Quick changes leave traces of many bodies; the faint ones cost as much as the others and are not seen.
    return [...weights].flatMap(([body, weight]) =>
      weight > 0.02 || body === this.#body ? [{ body, weight }] : [],
    );
  }
}
