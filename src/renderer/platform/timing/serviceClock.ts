import { type Clock, realClock } from '../../../foundation/clock.ts';
import { createCell } from '../../../foundation/resources/cell.ts';

const leadMs = createCell(0, { name: 'clock-lead' });

/** Takes how far this computer's clock is ahead of the service's. */
export const noteClockLead = (ms: number): void => leadMs.set(ms);
export const onClockLeadChanged = leadMs.subscribe;

/** The same clock, but its `now` is the service's. */
export const withServiceTime = (clock: Clock): Clock => ({ ...clock, now: () => clock.now() - leadMs.get() });

/**
 * For all that is compared with a moment that the service gave, such as when a price expires: this computer's clock
 * may be hours off. What began on this computer is measured with its own clock.
 */
export const serviceClock: Clock = withServiceTime(realClock);
