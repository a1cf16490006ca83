import { VNC_LIVENESS_CHANNEL } from '../../contracts/bridges/guestChannels.ts';
import { createPollingPolicy } from '../../foundation/timing/polling.ts';
import { isNumberIn } from '../../foundation/validate/bounded.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { isConnected } from './connection.ts';
import type { Gate } from './gates.ts';
import type { GuestContext } from './guestContext.ts';
import { COUNTERS, createStallDetector, type LivenessCounters } from './stallDetector.ts';

const areCounters = (value: unknown): value is LivenessCounters =>
  isUnknownRecord(value) && COUNTERS.every((name) => isNumberIn(value[name], 0));

/** Tells the app when the user works on a desktop that has stopped answering. */
export function watchLiveness({ clock, inPage, send }: GuestContext, input: Gate): void {
  const polling = createPollingPolicy({ name: 'vnc-liveness-sampler', intervalMs: 1000, clock });
  const detector = createStallDetector();
  const sample = async () => {
    if (!isConnected()) return detector.reset();
    const counters = await inPage('vnc liveness sample failed', 'readBeacon');
    const stall = areCounters(counters) ? detector.sample(counters, clock.monotonicNow()) : null;
    if (stall) send('vnc liveness sample failed', VNC_LIVENESS_CHANNEL, stall);
  };
  input.whileOn((signal) => {
    void inPage('vnc liveness beacon install failed', 'installBeacon');
    detector.reset();
    polling.start(sample, signal);
    return () => void inPage('vnc liveness beacon removal failed', 'removeBeacon');
  });
}
