import type { Fiber } from './fibers.ts';

interface Effect {
  tag: number;
  create(): unknown;
  next: Effect;
}

/** React's marks for an effect that has to run, and for one that runs after the paint. */
const HAS_TO_RUN = 1;
const IS_PASSIVE = 8;

export type EffectNote = (fiber: Fiber, startMs: number, endMs: number) => void;

function* effectsOf({ updateQueue }: Fiber): Iterable<Effect> {
  const last = (updateQueue as { lastEffect?: Effect | null } | null | undefined)?.lastEffect;
  if (!last) return;
  let effect = last;
  do {
    effect = effect.next;
    yield effect;
  } while (effect !== last);
}

/**
 * React tells nobody how long effects take. Those that run after the paint can still be timed when their commit is
 * reported; the others have run by then. To be called with each tree that was committed.
 */
export function createPassiveEffectTimer({
  fiberCap,
  now,
  note,
}: {
  /** At most this many parts of a tree are looked at. */
  fiberCap: number;
  now(): number;
  note: EffectNote;
}): (tree: Fiber) => void {
  const timed = new WeakSet<Effect>();
  const time = (fiber: Fiber, effect: Effect) => {
    const { create } = effect;
    timed.add(effect);
    effect.create = () => {
      effect.create = create;
      timed.delete(effect);
      const startMs = now();
      try {
        return create();
      } finally {
        note(fiber, startMs, now());
      }
    };
  };
  return (tree) => {
    const left: Fiber[] = [tree];
    for (let visited = 0; left.length > 0 && visited < fiberCap; visited++) {
      const fiber = left.pop()!;
      for (const effect of effectsOf(fiber))
        if (effect.tag & HAS_TO_RUN && effect.tag & IS_PASSIVE && !timed.has(effect)) time(fiber, effect);
      if (fiber !== tree && fiber.sibling) left.push(fiber.sibling);
      // With the same children as before, nothing below has changed.
      if (fiber.child && fiber.alternate?.child !== fiber.child) left.push(fiber.child);
    }
  };
}
