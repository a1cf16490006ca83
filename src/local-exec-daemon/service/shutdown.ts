import { createDeadlinePolicy } from '../../foundation/timing/deadline.ts';
import type { LocalExecDaemonService } from './daemonService.ts';
import type { OwnershipLoss } from './ownership.ts';

type Trigger = 'SIGTERM' | 'SIGINT' | OwnershipLoss;

const REASONS: Readonly<Record<Trigger, string>> = {
  SIGTERM: 'received SIGTERM',
  SIGINT: 'received SIGINT',
  retired: 'the account has left',
  superseded: 'another daemon has taken over',
  unsupervised: 'no supervisor is left',
};

/** Shorter than the two seconds after which the host kills a daemon that it has asked to end. */
const deadline = createDeadlinePolicy({ name: 'local-exec-shutdown', timeoutMs: 1_800 });

/** The first trigger ends the process, however the closing goes. */
export function createShutdown({ close, log }: LocalExecDaemonService & { log(line: string): void }) {
  let hasBegun = false;
  const exit = () => process.exit(0);
  return (trigger: Trigger) => {
    if (hasBegun) return;
    hasBegun = true;
    log(`${REASONS[trigger]}, shutting down`);
    // Presence is withdrawn unless another daemon takes over, which keeps the computer present.
    deadline.run(() => close({ withdrawPresence: trigger !== 'superseded' })).then(exit, exit);
  };
}
