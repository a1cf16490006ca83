import type { SignInEvent } from './signInReports.ts';

/** A switch to another account that the rest of the app has still to follow. */
export interface SwitchInProgress {
  targetSlot: string;
  /** Why it would fail if it ended now. */
  cause: string;
  /** The account that this computer has admitted last. */
  authorizedSlot: string | null;
  deliveredToTarget: boolean;
}

interface SwitchStep {
  next: SwitchInProgress | null;
  event?: SignInEvent;
}

/** Told of each account that became the current one for the rest of the app. */
export function noteDeliveredSlot(current: SwitchInProgress, slot: string | null): SwitchStep {
  const completed: SwitchStep = { next: null, event: { phase: 'switch_completed' } };
  if (slot === current.targetSlot)
    return current.authorizedSlot === slot ? completed : { next: { ...current, deliveredToTarget: true } };
  if (slot !== null && current.cause === 'error')
    return current.authorizedSlot === slot
      ? completed
      : { next: { ...current, targetSlot: slot, deliveredToTarget: true } };
  return { next: null, event: { phase: 'switch_failed', cause: current.cause } };
}

/** An account may be delivered before this computer has admitted it. */
export function noteAuthorizedSlot(current: SwitchInProgress, slot: string | null): SwitchStep {
  const isComplete = current.deliveredToTarget && slot === current.targetSlot;
  return isComplete
    ? { next: null, event: { phase: 'switch_completed' } }
    : { next: { ...current, authorizedSlot: slot } };
}
