import type { Accounts, CloudAccount } from '../world/accounts.ts';

/** Which users' boxes run. One that doesn't has no connections. */
export interface Boxes {
  isRunning(account: CloudAccount): boolean;
  /** A box that sleeps refuses every call until somebody wakes it. */
  isAsleep(account: CloudAccount): boolean;
  wake(account: CloudAccount): void;
  /** While it is rebuilt, a box answers nothing, and nobody can wake it. */
  isAway(account: CloudAccount): boolean;
  setAway(account: CloudAccount, isAway: boolean): void;
  /** Puts every box to sleep. */
  sleep(): void;
}

export function createBoxes({ accounts }: { accounts: Accounts }): Boxes {
  let sleeps = 0;
  const awakeSince = new WeakMap<CloudAccount, number>();
  const away = new WeakSet<CloudAccount>();
  const isAway = (account: CloudAccount) => away.has(account);
  const isAsleep = (account: CloudAccount) => (awakeSince.get(account) ?? 0) < sleeps;
  const cutOff = ({ changes }: CloudAccount) => changes.tell({ kind: 'box-away' });
  return {
    isRunning: (account) => !isAsleep(account) && !isAway(account),
    isAsleep,
    wake: (account) => void awakeSince.set(account, sleeps),
    isAway,
    setAway(account, isAway) {
      if (!isAway) return void away.delete(account);
      away.add(account);
      cutOff(account);
    },
    sleep() {
      sleeps++;
      accounts.all().forEach(cutOff);
    },
  };
}
