import { listenToAttention } from './attention.ts';

/** When work rests: while the document is hidden, or also while its window lacks the focus. */
export type ParkMode = 'hidden-or-blurred' | 'hidden';

export interface ParkSubscriber {
  park(): void;
  resume(): void;
}

export interface ParkPolicy {
  readonly parked: boolean;
  /** Tells of changes only: a new subscriber reads `parked`. */
  add(subscriber: ParkSubscriber): void;
  remove(subscriber: ParkSubscriber): void;
}

export function createParkPolicy(mode: ParkMode = 'hidden-or-blurred'): ParkPolicy {
  const subscribers = new Set<ParkSubscriber>();
  let parked = false;
  let stopListening: (() => void) | null = null;
  const readParked = () => document.hidden || (mode === 'hidden-or-blurred' && !document.hasFocus());

  const onAttention = () => {
    if (readParked() === parked) return;
    parked = !parked;
    for (const subscriber of [...subscribers])
      if (parked) subscriber.park();
      else subscriber.resume();
  };

  return {
    get parked() {
      return parked;
    },
    add(subscriber) {
      subscribers.add(subscriber);
      if (stopListening || typeof document === 'undefined') return;
      parked = readParked();
      stopListening = listenToAttention(onAttention);
    },
    remove(subscriber) {
      if (!subscribers.delete(subscriber) || subscribers.size > 0) return;
      stopListening?.();
      stopListening = null;
      parked = false;
    },
  };
}
