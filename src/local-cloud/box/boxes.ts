import type { CloudAccount } from '../world/accounts.ts';

/** Which users' boxes sleep. One that does refuses every call until somebody wakes it. */
export interface Boxes {
  isAsleep(account: CloudAccount): boolean;
  wake(account: CloudAccount): void;
  /** While it is rebuilt, a box answers nothing, and nobody can wake it. */
  isAway(account: CloudAccount): boolean;
  setAway(account: CloudAccount, isAway: boolean): void;
  /** Puts every box to sleep. */
  sleep(): void;
}

export function createBoxes(): Boxes {
  let sleeps = 0;
  const awakeSince = new WeakMap<CloudAccount, number>();
  const away = new WeakSet<CloudAccount>();
  return {
    isAway: (account) => away.has(account),
    setAway(account, isAway) {
      if (!isAway) return void away.delete(account);
      away.add(account);
      account.changes.tell({ kind: 'box-away' });
    },
    isAsleep: (account) => (awakeSince.get(account) ?? 0) < sleeps,
    wake: (account) => void awakeSince.set(account, sleeps),
    sleep() {
      sleeps++;
    },
  };
}
