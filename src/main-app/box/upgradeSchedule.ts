import {
  type ComputerUpgradeSchedule,
  isTambComputerUpgradeSchedule,
} from '../../contracts/host/computerUpgrade.ts';
import type { ArgsOf } from '../../contracts/host/mainEdge.ts';
import {
  type TambBoxUpgradeSchedule,
  TambBoxUpgradeScheduleState as State,
} from '../../proto/duzaziru/v1/box_pb.js';
import type { BoxClient } from './connection/backendConnector.ts';

const CALL_OPTIONS = { timeoutMs: 15_000 };

const STATES: Readonly<Record<State, ComputerUpgradeSchedule['state']>> = {
  [State.UNSPECIFIED]: 'unspecified',
  [State.SCHEDULED]: 'scheduled',
  [State.CLAIMED]: 'claimed',
  [State.RUNNING]: 'running',
  [State.WAITING_FOR_IMAGE]: 'waiting-for-image',
  [State.COMPLETED]: 'completed',
  [State.MISSED]: 'missed',
  [State.FAILED]: 'failed',
  [State.CANCELLED]: 'cancelled',
};

function recordOf({ schedule }: { schedule?: TambBoxUpgradeSchedule | undefined }) {
  if (!schedule) return { schedule: null };
  const record = {
    timeZone: schedule.timezone,
    localTime: schedule.localTime,
    recurring: schedule.recurring,
    state: STATES[schedule.state],
    nextFireAtMs: schedule.nextFireAtMs === undefined ? null : Number(schedule.nextFireAtMs),
    failureReason: schedule.failureReason ?? null,
  };
  if (!isTambComputerUpgradeSchedule(record)) throw new Error('Malformed computer upgrade schedule record.');
  return { schedule: record };
}

type Plan = ArgsOf<'scheduleComputerUpgrade'>;
const requestOf = ({ timeZone, localTime, recurring }: Plan) => ({
  timezone: timeZone,
  localTime,
  recurring,
});

/** When the backend gives the box its new software. */
export const createUpgradeSchedule = (client: () => BoxClient) => ({
  get: () => client().getTambBoxUpgradeSchedule({}, CALL_OPTIONS).then(recordOf),
  schedule: (plan: Plan) => client().scheduleTambBoxUpgrade(requestOf(plan), CALL_OPTIONS).then(recordOf),
  reschedule: (plan: Plan) => client().rescheduleTambBoxUpgrade(requestOf(plan), CALL_OPTIONS).then(recordOf),
  cancel: (request: ArgsOf<'cancelComputerUpgrade'>) =>
    client().cancelTambBoxUpgrade(request, CALL_OPTIONS).then(recordOf),
});
export type UpgradeSchedule = ReturnType<typeof createUpgradeSchedule>;
