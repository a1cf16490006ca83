import type { Clock } from '../../foundation/clock.ts';
import type { Stop } from '../../foundation/ports/listeners.ts';
import { choice } from '../../foundation/validate/namedValidators.ts';
import { openWindowChannel } from '../client/transport/windowChannel.ts';

const CHANNEL = 'typed-into-forms';
const words = choice('asked', 'typed');

/** A window answers at once, unless it is busy just now. */
const ANSWER_MS = 300;

/** Tells a window that asks whether a form stands half-filled in this one, where alone its values are. */
export function tellOfTyped(hasTyped: () => boolean): Stop {
  const windows = openWindowChannel(CHANNEL, words, (word) => {
    if (word === 'asked' && hasTyped()) windows.tell('typed');
  });
  return windows.dispose;
}

export async function isTypedElsewhere(clock: Clock): Promise<boolean> {
  const { promise, resolve } = Promise.withResolvers<boolean>();
  const windows = openWindowChannel(CHANNEL, words, (word) => {
    if (word === 'typed') resolve(true);
  });
  windows.tell('asked');
  const end = clock.schedule(ANSWER_MS, () => resolve(false));
  const isTyped = await promise;
  end.dispose();
  windows.dispose();
  return isTyped;
}
