import { type Clock, realClock } from '../../../foundation/clock.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';

export interface KeyHoldSubscription {
  subscribe(listener: () => void): () => void;
  getIsHeld(): boolean;
}

/**
 * Whether a modifier has been down for a while by itself; with another key it is part of a shortcut. `attach` gets a
 * function that ends a hold, and is detached when nobody listens.
 */
export function createKeyHoldSubscription(
  key: 'Alt' | 'Control' | 'Meta' | 'Shift',
  attach: (reset: () => void) => () => void,
  clock: Clock = realClock,
): KeyHoldSubscription {
  const holdDelay = createDelayPolicy({ name: 'key-hold', delayMs: 500, clock });
  const isHeld = createCell(false);
  let hold: ReturnType<typeof holdDelay.arm> | null = null;
  let listeners = 0;
  let stopListening = () => {};

  const reset = () => {
    hold?.dispose();
    hold = null;
    isHeld.set(false);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== key) reset();
    else if (!document.hidden) hold ??= holdDelay.arm(() => isHeld.set(true));
  };
  const onKeyUp = (event: KeyboardEvent) => {
    if (event.key === key && !event.getModifierState(key)) reset();
  };
  const listen = () => {
    const listening = new AbortController();
    const { signal } = listening;
    window.addEventListener('keydown', onKeyDown, { signal, capture: true });
    window.addEventListener('keyup', onKeyUp, { signal, capture: true });
    window.addEventListener('blur', reset, { signal });
    document.addEventListener('visibilitychange', () => document.hidden && reset(), { signal });
    const detach = attach(reset);
    return () => {
      listening.abort();
      detach();
      reset();
    };
  };

  return {
    getIsHeld: isHeld.get,
    subscribe(listener) {
      if (listeners++ === 0) stopListening = listen();
      const stop = isHeld.subscribe(listener);
      return () => {
        stop();
        if (--listeners === 0) stopListening();
      };
    },
  };
}
