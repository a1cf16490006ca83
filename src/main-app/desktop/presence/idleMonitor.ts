import type { Page } from '../../../desktop-runtime/contract/pages.ts';
import type { Power } from '../../../desktop-runtime/contract/system.ts';
import { createListeners, type Stop } from '../../../foundation/ports/listeners.ts';

/** Whether anybody sits at this computer. */
export interface DesktopIdleMonitor {
  /** Tells the listeners if it finds that the user is back. */
  isIdle(): boolean;
  isLocked(): boolean;
  /** Input proves that somebody is here, also where the system forgot to tell of an unlock. */
  observeInput(page: Pick<Page, 'onInput'>): Stop;
  /** Told when a lock comes or goes, and when the user returns. */
  onChange(fn: () => void): Stop;
}

type LockReason = 'screen-locked' | 'asleep' | 'other-user-active';

const IDLE_AFTER_MS = 5 * 60_000;

const SIGNALS = [
  { reason: 'screen-locked', begins: 'lock', ends: 'unlock' },
  { reason: 'asleep', begins: 'suspend', ends: 'resume' },
  { reason: 'other-user-active', begins: 'user-away', ends: 'user-back' },
] as const;

export function createDesktopIdleMonitor(power: Omit<Power, 'isScreensaverOn'>): DesktopIdleMonitor {
  const lockedBy = new Set<LockReason>(power.isLocked() ? ['screen-locked'] : []);
  const changes = createListeners();
  let wasIdle = false;

  const findsReturn = () => {
    const before = wasIdle;
    wasIdle = power.idleSeconds() * 1000 > IDLE_AFTER_MS;
    return before && !wasIdle;
  };
  for (const { reason, begins, ends } of SIGNALS) {
    power.on(begins, () => {
      if (lockedBy.has(reason)) return;
      lockedBy.add(reason);
      changes.tell();
    });
    power.on(ends, () => {
      if (!lockedBy.delete(reason)) return;
      findsReturn();
      changes.tell();
    });
  }

  return {
    isIdle() {
      if (findsReturn()) changes.tell();
      return wasIdle;
    },
    isLocked: () => lockedBy.size > 0,
    observeInput: (page) =>
      page.onInput(() => {
        if (!wasIdle && lockedBy.size === 0) return;
        wasIdle = false;
        lockedBy.clear();
        changes.tell();
      }),
    onChange: changes.add,
  };
}
