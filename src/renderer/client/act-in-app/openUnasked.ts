import type { BotActionsStore } from './botActionsStore.ts';

export interface Disturbance {
  affordances: Pick<BotActionsStore, 'show'>;
  isUserWriting(): boolean;
}

/**
 * Whatever opens takes the focus, and with it the keys of somebody who is writing. So it waits then until it is asked
 * for. Answers whether it has opened.
 */
export function openUnasked(
  { affordances, isUserWriting }: Disturbance,
  offer: string,
  open: () => void,
): boolean {
  if (isUserWriting()) {
    affordances.show({ kind: 'offer', text: offer, open });
    return false;
  }
  open();
  return true;
}
