import type { Clock } from '../../foundation/clock.ts';
import { TambBoxRunState } from '../../proto/duzaziru/v1/box_pb.js';
import type { Accounts, CloudAccount } from '../world/accounts.ts';

/** Which users' boxes run. One that doesn't has no connections. */
export interface Boxes {
  isRunning(account: CloudAccount): boolean;
  runStateOf(account: CloudAccount): TambBoxRunState;
  /** A box that sleeps refuses every call until somebody has woken it. */
  isAsleep(account: CloudAccount): boolean;
  /** Takes a moment. */
  wake(account: CloudAccount): void;
  /** Whether the box is being rebuilt: it answers nothing then, and nobody can wake it. */
  isAway(account: CloudAccount): boolean;
  setAway(account: CloudAccount, isAway: boolean): void;
  /** Puts every box to sleep. */
  sleep(): void;
}

const WAKE_MS = 2_000;

export function createBoxes({ accounts, clock }: { accounts: Accounts; clock: Clock }): Boxes {
  let sleeps = 0;
  const awakeSince = new WeakMap<CloudAccount, number>();
  const waking = new WeakSet<CloudAccount>();
  const away = new WeakSet<CloudAccount>();
  const isAway = (account: CloudAccount) => away.has(account);
  const isAsleep = (account: CloudAccount) => (awakeSince.get(account) ?? 0) < sleeps;
  const tellState = ({ changes }: CloudAccount) => changes.tell({ kind: 'box-state' });
  const cutOff = (account: CloudAccount) => {
    account.changes.tell({ kind: 'box-away' });
    tellState(account);
  };
  return {
    isRunning: (account) => !isAsleep(account) && !isAway(account),
    runStateOf(account) {
      if (isAway(account) || waking.has(account)) return TambBoxRunState.STARTING;
      return isAsleep(account) ? TambBoxRunState.HIBERNATED : TambBoxRunState.RUNNING;
    },
    isAsleep,
    wake(account) {
      if (!isAsleep(account) || waking.has(account)) return;
      waking.add(account);
      tellState(account);
      clock.schedule(WAKE_MS, () => {
        waking.delete(account);
        awakeSince.set(account, sleeps);
        tellState(account);
      });
    },
    isAway,
    setAway(account, isAway) {
      if (!isAway) {
        if (away.delete(account)) tellState(account);
        return;
      }
      away.add(account);
      cutOff(account);
    },
    sleep() {
      sleeps++;
      accounts.all().forEach(cutOff);
    },
  };
}
