import type { ScrollerEnvironment } from '../environment.ts';
import type { ScrollerConfig } from '../layout/types.ts';

export interface Sampler {
  readElementHeightPx(element: Element): number | undefined;
  /** Whether the height comes from remembered observations instead of the layout. */
  provisional: boolean;
}

/** The last observed height of each element: reading it forces no layout. */
export class ObservedHeights {
  readonly #env: ScrollerEnvironment;
  readonly #heights = new WeakMap<Element, number>();

  constructor(env: ScrollerEnvironment) {
    this.#env = env;
  }

  record(element: Element, heightPx: number): void {
    this.#heights.set(element, heightPx);
  }

  readonly read = (element: Element): number | undefined => this.#heights.get(element);

  sampler(config: ScrollerConfig, isSurfaceHidden: boolean): Sampler | undefined {
    if (isSurfaceHidden) return undefined;
    if (config.sampleObservedHeights) return { readElementHeightPx: this.read, provisional: true };
    const { readElementHeightPx } = this.#env;
    return readElementHeightPx && { readElementHeightPx, provisional: false };
  }
}
