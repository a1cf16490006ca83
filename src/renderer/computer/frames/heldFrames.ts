import { type CellView, createCell } from '../../../foundation/resources/cell.ts';

export interface HeldFrames<Frame> {
  /** The oldest first. */
  frames: CellView<readonly (readonly [key: string, frame: Frame])[]>;
  subscribe(fn: () => void): () => void;
  read(key: string): Frame | undefined;
  /** The newest displaces the oldest when there are too many. */
  hold(key: string, frame: Frame): void;
  drop(key: string): void;
}

export function createHeldFrames<Frame extends object>(
  capacity: number,
  onDropped: (frame: Frame) => void = () => {},
): HeldFrames<Frame> {
  const frames = createCell<readonly (readonly [string, Frame])[]>([], { name: 'computer.heldFrames' });
  const read = (key: string) => frames.get().find(([held]) => held === key)?.[1];
  const without = (key: string) => frames.get().filter(([held]) => held !== key);
  const change = (next: readonly (readonly [string, Frame])[]) => {
    const before = frames.get();
    frames.set(next);
    for (const [, frame] of before) if (!next.some(([, kept]) => kept === frame)) onDropped(frame);
  };
  return {
    frames,
    subscribe: frames.subscribe,
    read,
    hold: (key, frame) => change([...without(key), [key, frame] as const].slice(-capacity)),
    drop(key) {
      if (read(key)) change(without(key));
    },
  };
}
