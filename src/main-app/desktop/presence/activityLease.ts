import type { Clock } from '../../../foundation/clock.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';

/**
 * Tells the backend whether to leave one account's notifications to this desktop. An active lease is renewed at
 * half its length; an inactive one is sent once. One tick runs at a time, and none after the release.
 */
export interface ActivityLease {
  tick(): Promise<void>;
  routesToDesktop(): boolean;
  /** Withdraws the lease. Never fails, and never takes long. */
  release(): Promise<void>;
  dispose(): void;
}

export interface ActivityLeaseDeps {
  isActive(): boolean;
  refreshInputs(): Promise<void>;
  /** Answers the length of the lease. */
  send(active: boolean, signal: AbortSignal): Promise<number>;
  clock: Clock;
}

interface Lease {
  active: boolean;
  sentAtMs: number;
  leaseMs: number;
  heldUntilMs: number;
}

export function createActivityLease({
  isActive,
  refreshInputs,
  send,
  clock,
}: ActivityLeaseDeps): ActivityLease {
  const releaseWait = createDeadlinePolicy({
    name: 'tamb-desktop-activity-release-wait',
    timeoutMs: 500,
    clock,
  });
  const withdrawal = createDeadlinePolicy({ name: 'tamb-desktop-activity-release', timeoutMs: 1_000, clock });
  let lease: Lease | null = null;
  let ticking: Promise<void> | null = null;
  let sending: { active: boolean; abort: AbortController } | null = null;
  let hasEnded = false;

  const isDue = (active: boolean) => {
    if (!lease) return active;
    if (lease.active !== active) return true;
    // A clock that was ahead at the start may have been put right since, and then seems to have gone back.
    return active && lease.leaseMs > 0 && Math.abs(clock.now() - lease.sentAtMs) >= lease.leaseMs / 2;
  };
  const step = async () => {
    await refreshInputs();
    const active = isActive();
    if (hasEnded || !isDue(active)) return;
    const abort = new AbortController();
    const sentAtMs = clock.now();
    sending = { active, abort };
    try {
      const leaseMs = await send(active, abort.signal);
      if (!abort.signal.aborted) lease = { active, sentAtMs, leaseMs, heldUntilMs: clock.now() + leaseMs };
    } catch (error) {
      if (!hasEnded) reportFailure(error);
    }
    sending = null;
  };

  return {
    async tick() {
      if (hasEnded || ticking) return;
      ticking = step();
      await ticking;
      ticking = null;
    },
    routesToDesktop: () => isActive() || (lease?.active === true && lease.heldUntilMs > clock.now()),
    async release() {
      hasEnded = true;
      // Otherwise "active" could arrive after its withdrawal.
      if (sending) await releaseWait.run(() => ticking).catch(() => {});
      const wasActive = lease?.active || sending?.active;
      sending?.abort.abort();
      lease = null;
      if (wasActive) await withdrawal.run((signal) => send(false, signal)).catch(reportFailure);
    },
    dispose() {
      hasEnded = true;
    },
  };
}

const reportFailure = (error: unknown) =>
  reportDesktopEdgeFailure('os-notifications', 'desktop-activity', error);
