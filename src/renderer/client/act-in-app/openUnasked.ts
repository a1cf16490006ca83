import { realClock } from '../../../foundation/clock.ts';
import type { BotActionsStore } from './botActionsStore.ts';

/** For this long, a press may have been meant for what was there before the offer. */
export const UNSEEN_MS = 500;
/** A Bot that opened one thing after the other would leave nobody the time to press anything. */
const PAUSE_MS = 3000;

export interface OpenUnaskedDeps {
  affordances: Pick<BotActionsStore, 'show'>;
  isUserWriting(): boolean;
  /** When something was last opened unasked. */
  last: { openedAtMs: number };
}

export interface Opening {
  /** Nobody has pressed for it, so what it opens takes no press at first. */
  isUnasked: boolean;
}

/**
 * Whatever opens takes the focus, and with it the keys of a user who is writing. They get an offer to open it instead.
 * Returns whether it has opened.
 */
export function openUnasked(
  { affordances, isUserWriting, last }: OpenUnaskedDeps,
  offer: string,
  open: (opening: Opening) => void,
): boolean {
  const nowMs = realClock.monotonicNow();
  if (isUserWriting() || nowMs - last.openedAtMs < PAUSE_MS) {
    affordances.show({
      kind: 'offer',
      text: offer,
      open: () => open({ isUnasked: realClock.monotonicNow() - nowMs < UNSEEN_MS }),
    });
    return false;
  }
  last.openedAtMs = nowMs;
  open({ isUnasked: true });
  return true;
}
