const START = 100;
/** Leaves room between levels, for what belongs to one of them. */
const STEP = 10;
let next = START;
let liveClaims = 0;

/** The next level up, so that what opens last lies on top. Once every claim is released, levels begin anew. */
export function claimZIndex(): { zIndex: number; release: () => void } {
  const zIndex = next;
  next += STEP;
  liveClaims++;
  let isLive = true;
  const release = () => {
    if (!isLive) return;
    isLive = false;
    if (--liveClaims === 0) next = START;
  };
  return { zIndex, release };
}
