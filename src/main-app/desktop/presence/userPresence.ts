import type { Power } from '../../../desktop-runtime/contract/system.ts';
import type { UserPresence } from '../windows/focusForwarding.ts';

const IDLE_AFTER_S = 5 * 60;

/** What the system itself tells of the person at this computer. */
export const userPresenceOf = (power: Power): UserPresence => ({
  onChange(fn) {
    const stops = (['lock', 'unlock', 'user-away', 'user-back'] as const).map((what) => power.on(what, fn));
    return () => stops.forEach((stop) => stop());
  },
  isLocked: power.isLocked,
  isIdle: () => power.idleSeconds() >= IDLE_AFTER_S,
});
