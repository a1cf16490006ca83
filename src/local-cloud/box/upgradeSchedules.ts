import { Code, ConnectError } from '@connectrpc/connect';
import { computerUpgradePlan } from '../../contracts/host/computerUpgrade.ts';
import type { Clock, Handle } from '../../foundation/clock.ts';
import { MINUTE_MS } from '../../foundation/timing/durations.ts';
import { TambBoxUpgradeScheduleState as State } from '../../proto/duzaziru/v1/box_pb.js';
import type { CloudAccount } from '../world/accounts.ts';
import { imageOf } from './computers.ts';
import type { Rebuilds } from './rebuilds.ts';

interface Plan {
  timezone: string;
  localTime: string;
  recurring: boolean;
}

interface Schedule extends Plan {
  state: State;
  fireAtMs: number | null;
  failureReason?: string;
}

const keptOf = (account: CloudAccount) =>
  account.keep('upgrade-schedule', (): { schedule: Schedule | null } => ({ schedule: null }));

function nextTimeOf({ timezone, localTime }: Plan, nowMs: number): number {
  const format = new Intl.DateTimeFormat('en-GB', { timeZone: timezone, timeStyle: 'short' });
  let atMs = nowMs - (nowMs % MINUTE_MS) + MINUTE_MS;
  while (format.format(atMs) !== localTime) atMs += MINUTE_MS;
  return atMs;
}

export function createUpgradeSchedules({ clock, rebuilds }: { clock: Clock; rebuilds: Rebuilds }) {
  const timers = new WeakMap<CloudAccount, Handle>();

  const keep = (account: CloudAccount, schedule: Schedule | null) => {
    keptOf(account).schedule = schedule;
    timers.get(account)?.dispose();
    if (!schedule?.fireAtMs) return;
    const timer = clock.schedule(schedule.fireAtMs - clock.now(), () => void fire(account, schedule));
    timers.set(account, timer);
  };
  const plan = (account: CloudAccount, { timezone, localTime, recurring }: Plan) => {
    const asked = { timezone, localTime, recurring };
    const state = recurring && !imageOf(account).isOutdated ? State.WAITING_FOR_IMAGE : State.SCHEDULED;
    keep(account, {
      ...asked,
      state,
      fireAtMs: state === State.SCHEDULED ? nextTimeOf(asked, clock.now()) : null,
    });
  };
  const fire = async (account: CloudAccount, due: Schedule) => {
    const schedule = { ...due, fireAtMs: null };
    const rebuild = rebuilds.start(account, 'update');
    keep(account, { ...schedule, state: rebuild ? State.RUNNING : State.MISSED });
    if (!rebuild) return;
    if (!(await rebuild.hasWorked))
      keep(account, { ...schedule, state: State.FAILED, failureReason: 'The new computer didn’t start.' });
    else if (schedule.recurring) plan(account, schedule);
    else keep(account, { ...schedule, state: State.COMPLETED });
  };

  const read = (account: CloudAccount) => {
    const saved = keptOf(account).schedule;
    // A schedule from an earlier run of this cloud has no timer yet.
    if (saved && !timers.has(account) && (saved.fireAtMs || saved.state === State.RUNNING)) {
      const isAhead = (saved.fireAtMs ?? 0) > clock.now();
      keep(account, isAhead ? saved : { ...saved, state: State.MISSED, fireAtMs: null });
    }
    const { schedule } = keptOf(account);
    if (!schedule) return {};
    const { fireAtMs, ...fields } = schedule;
    return { schedule: { ...fields, ...(fireAtMs !== null && { nextFireAtMs: BigInt(fireAtMs) }) } };
  };
  const refuseWhileRunning = (account: CloudAccount) => {
    if (read(account).schedule?.state === State.RUNNING)
      throw new ConnectError('The update is running.', Code.FailedPrecondition);
  };

  return {
    read,
    set(account: CloudAccount, asked: Plan) {
      if (!computerUpgradePlan.check({ ...asked, timeZone: asked.timezone }, []).ok)
        throw new ConnectError('The time or its zone is wrong.', Code.InvalidArgument);
      refuseWhileRunning(account);
      plan(account, asked);
      return read(account);
    },
    cancel(account: CloudAccount) {
      refuseWhileRunning(account);
      const { schedule } = keptOf(account);
      keep(account, schedule && { ...schedule, state: State.CANCELLED, fireAtMs: null });
      return read(account);
    },
    dismissOutcome(account: CloudAccount) {
      const state = read(account).schedule?.state;
      if (state === State.FAILED || state === State.MISSED) keep(account, null);
      return read(account);
    },
  };
}
