import { createCell } from '../../../foundation/resources/cell.ts';

/** The last pictures of some screens, to show while they connect again. The oldest go first. */
export function createHeldFrames<Frame>(capacity: number) {
  const frames = createCell<readonly (readonly [key: string, frame: Frame])[]>([], {
    name: 'computer.heldFrames',
  });
  const without = (key: string) => frames.get().filter(([other]) => other !== key);
  return {
    frames: frames.get,
    subscribe: frames.subscribe,
    read: (key: string): Frame | null => frames.get().find(([other]) => other === key)?.[1] ?? null,
    hold: (key: string, frame: Frame) =>
      frames.set([...without(key), [key, frame] as const].slice(-capacity)),
    drop: (key: string) => frames.set(without(key)),
  };
}
