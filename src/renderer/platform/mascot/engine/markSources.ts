import type { MascotAppearance } from '../model.ts';
import type { MascotPicture } from './picture.ts';

/** A drawn mascot, to be shown again elsewhere. */
export interface SourceFrame {
  picture: MascotPicture;
  appearance: MascotAppearance;
  size: number;
}

type OnSourceFrame = (frame: SourceFrame | null) => void;

interface Source {
  frame: SourceFrame | null;
  viewers: Set<{ onFrame: OnSourceFrame }>;
  onViewed: (() => void) | null;
}

/** Mascots by the ids of their drawings: one of them may be seen in several places, and moves only once. */
const sources = new Map<string, Source>();

function sourceOf(id: string): Source {
  const source = sources.get(id) ?? { frame: null, viewers: new Set(), onViewed: null };
  sources.set(id, source);
  return source;
}

function forget(id: string, { onViewed, viewers }: Source): void {
  if (!onViewed && viewers.size === 0) sources.delete(id);
}

export interface SourceSeat {
  isViewed(): boolean;
  publish(frame: SourceFrame): void;
  leave(): void;
}

/** For the engine that draws the mascot of this id. `onViewed` is called when somebody starts or stops looking. */
export function offerSource(id: string, onViewed: () => void): SourceSeat {
  const source = sourceOf(id);
  source.onViewed = onViewed;
  return {
    isViewed: () => source.viewers.size > 0,
    publish(frame) {
      source.frame = frame;
      for (const { onFrame } of source.viewers) onFrame(frame);
    },
    leave() {
      if (source.onViewed !== onViewed) return;
      source.onViewed = null;
      source.frame = null;
      for (const { onFrame } of source.viewers) onFrame(null);
      forget(id, source);
    },
  };
}

/** Shows the last frame at once, then every new one. */
export function viewSource(id: string, onFrame: OnSourceFrame): () => void {
  const source = sourceOf(id);
  const viewer = { onFrame };
  source.viewers.add(viewer);
  if (source.frame) onFrame(source.frame);
  source.onViewed?.();
  return () => {
    source.viewers.delete(viewer);
    source.onViewed?.();
    forget(id, source);
  };
}
