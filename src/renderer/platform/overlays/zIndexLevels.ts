export interface ZIndexOptions {
  startZIndex?: number | undefined;
  /** Leaves room between levels, for what belongs to one of them. */
  step?: number | undefined;
}

export interface ZIndexLevels {
  /** The next level up, so that what opens last lies on top. Once every claim is released, levels begin anew. */
  claimZIndex(): { zIndex: number; release: () => void };
  /** Counts for later claims. */
  configure(options: ZIndexOptions): void;
}

export function createZIndexLevels(options: ZIndexOptions = {}): ZIndexLevels {
  let start = 0;
  let step = 1;
  let next = 0;
  let liveClaims = 0;

  const configure = ({ startZIndex = 100, step: wantedStep = 10 }: ZIndexOptions) => {
    start = Math.trunc(startZIndex);
    step = Math.max(1, Math.trunc(wantedStep));
    if (liveClaims === 0) next = start;
  };
  configure(options);

  return {
    configure,
    claimZIndex() {
      const zIndex = next;
      next += step;
      liveClaims++;
      let isLive = true;
      const release = () => {
        if (!isLive) return;
        isLive = false;
        if (--liveClaims === 0) next = start;
      };
      return { zIndex, release };
    },
  };
}
