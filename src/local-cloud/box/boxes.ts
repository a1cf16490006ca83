import type { CloudAccount } from '../world/accounts.ts';

/** Which users' boxes sleep. One that does refuses every call until somebody wakes it. */
export interface Boxes {
  isAsleep(account: CloudAccount): boolean;
  wake(account: CloudAccount): void;
  /** Puts every box to sleep. */
  sleep(): void;
}

export function createBoxes(): Boxes {
  let sleeps = 0;
  const awakeSince = new WeakMap<CloudAccount, number>();
  return {
    isAsleep: (account) => (awakeSince.get(account) ?? 0) < sleeps,
    wake: (account) => void awakeSince.set(account, sleeps),
    sleep() {
      sleeps++;
    },
  };
}
