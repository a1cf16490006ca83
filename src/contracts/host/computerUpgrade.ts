import { choice, flag, number, text, textMatching } from '../../foundation/validate/namedValidators.ts';
import { isTimeZone } from '../../foundation/validate/timeZone.ts';
import { type Checked, rpcNullable, rpcObject } from '../../foundation/validate/rpcValidator.ts';

export const timeZone = textMatching('time zone', isTimeZone);

const plan = {
  timeZone,
  localTime: textMatching('time of day such as 03:30', (value) => /^(?:[01]\d|2[0-3]):[0-5]\d$/.test(value)),
  recurring: flag,
};

/** When the box shall get its new software. */
export const computerUpgradePlan = rpcObject(plan);

const schedule = rpcObject({
  ...plan,
  state: choice(
    'unspecified',
    'scheduled',
    'claimed',
    'running',
    'waiting-for-image',
    'completed',
    'missed',
    'failed',
    'cancelled',
  ),
  nextFireAtMs: rpcNullable(number),
  failureReason: rpcNullable(text),
});
export type ComputerUpgradeSchedule = Checked<typeof schedule>;

export const isTambComputerUpgradeSchedule = (value: unknown): value is ComputerUpgradeSchedule =>
  schedule.check(value, []).ok;
