import { createHash } from 'node:crypto';

/** Random choices that are the same for the same seed. */
export interface Dice {
  between(least: number, most: number): number;
  pick<Item>(items: readonly Item[]): Item;
}

export function diceOf(seed: string): Dice {
  let throws = 0;
  const next = () => createHash('sha256').update(`${throws++}:${seed}`).digest().readUInt32BE() / 2 ** 32;
  return {
    between: (least, most) => Math.round(least + next() * (most - least)),
    pick: (items) => items[Math.floor(next() * items.length)]!,
  };
}
