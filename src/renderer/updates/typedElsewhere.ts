import type { Clock } from '../../foundation/clock.ts';
import type { Stop } from '../../foundation/ports/listeners.ts';
import { createDelayPolicy } from '../../foundation/timing/delay.ts';
import { choice } from '../../foundation/validate/namedValidators.ts';
import { openWindowChannel } from '../client/transport/windowChannel.ts';

const CHANNEL = 'typed-into-forms';
const words = choice('asked', 'typed', 'untouched');

/** On a busy computer a window may take a while. One that hangs may hold anything. */
const ANSWER_MS = 5000;

/** Tells a window that asks whether this one has a half-filled form, whose values are nowhere else. */
export function tellWhetherTyped(hasTyped: () => boolean): Stop {
  const windows = openWindowChannel(CHANNEL, words, (word) => {
    if (word === 'asked') windows.tell(hasTyped() ? 'typed' : 'untouched');
  });
  // The window that asks learns from the locks how many answers to wait for.
  const { promise: end, resolve: leave } = Promise.withResolvers<void>();
  navigator.locks.request(CHANNEL, { mode: 'shared' }, () => end).catch(() => {});
  return () => {
    leave();
    windows.dispose();
  };
}

/** Asks every window, this one too. */
export async function isTypedElsewhere(clock: Clock): Promise<boolean> {
  const { held = [] } = await navigator.locks.query();
  let awaited = held.filter(({ name }) => name === CHANNEL).length;
  if (awaited === 0) return false;
  const { promise, resolve } = Promise.withResolvers<boolean>();
  const windows = openWindowChannel(CHANNEL, words, (word) => {
    if (word === 'typed') resolve(true);
    else if (word === 'untouched' && --awaited === 0) resolve(false);
  });
  windows.tell('asked');
  const end = createDelayPolicy({ name: 'typed-elsewhere', delayMs: ANSWER_MS, clock }).arm(() =>
    resolve(true),
  );
  const isTyped = await promise;
  end.dispose();
  windows.dispose();
  return isTyped;
}
