import type { Handle } from '../clock.ts';

/** Holds at most one pending handle. */
export interface TimerSlot {
  /** Takes the place of a handle that is still pending. A disposed slot disposes what it is given. */
  arm(handle: Handle): void;
  /** Has to be called when the pending timer has fired. */
  fired(): void;
  /** Cancels a pending handle; another may follow. */
  clear(): void;
  /** Final. Answers whether this call was the one that disposed the slot. */
  dispose(): boolean;
}

type SlotState = { kind: 'running' } | { kind: 'armed'; handle: Handle } | { kind: 'disposed' };

export function createTimerSlot(): TimerSlot {
  let state: SlotState = { kind: 'running' };
  const clear = () => {
    if (state.kind !== 'armed') return;
    state.handle.dispose();
    state = { kind: 'running' };
  };
  return {
    arm(handle) {
      if (state.kind === 'disposed') return handle.dispose();
      clear();
      state = { kind: 'armed', handle };
    },
    fired() {
      if (state.kind === 'armed') state = { kind: 'running' };
    },
    clear,
    dispose() {
      if (state.kind === 'disposed') return false;
      clear();
      state = { kind: 'disposed' };
      return true;
    },
  };
}
