/** A place for something that comes, goes and comes again. Whoever asks too early waits, in order. */
export interface Slot<T> {
  readonly value: T | null;
  whenFilled(): Promise<T>;
  fill(value: T): void;
  empty(): void;
  /** Closes the slot, since nothing will come any more. */
  shut(reason: Error): void;
}

export function createSlot<T>(): Slot<T> {
  let value: T | null = null;
  let next = waitingRoom<T>();
  return {
    get value() {
      return value;
    },
    whenFilled: () => next.promise,
    fill(given) {
      if (value !== null) next = waitingRoom();
      value = given;
      next.resolve(given);
    },
    empty() {
      if (value === null) return;
      value = null;
      next = waitingRoom();
    },
    shut(reason) {
      if (value !== null) next = waitingRoom();
      value = null;
      next.reject(reason);
    },
  };
}

function waitingRoom<T>() {
  const room = Promise.withResolvers<T>();
  // Often nobody waits, and then a closed slot is no fault.
  room.promise.catch(() => {});
  return room;
}
