import { type Checked, listOf, optional, record } from '../checks/checks.ts';
import { epochMs } from '../checks/commonFields.ts';
import { isInCurrencyOf, type TravelMoney, travelMoney } from '../money/money.ts';
import { HOTEL_LIMITS as limits } from './hotelLimits.ts';

/** Each step says what a cancellation before its time brings back. */
export const refundSchedule = record(
  {
    refunds: listOf(record({ beforeMs: epochMs, refund: travelMoney }), 0, limits.refundSteps),
    freeUntilMs: optional(epochMs),
  },
  {
    refunds: ({ refunds }) =>
      refunds.every((step, index) => {
        const { beforeMs, refund } = refunds[index - 1] ?? step;
        return (
          step.beforeMs >= beforeMs &&
          step.refund.minor <= refund.minor &&
          isInCurrencyOf(refund, step.refund)
        );
      }),
  },
);
export type RefundSchedule = Checked<typeof refundSchedule>;

/** The end of the last step that refunds everything. */
export const freeUntilMsOf = ({ refunds }: RefundSchedule, total: TravelMoney): number | undefined =>
  refunds.findLast(({ refund }) => refund.minor === total.minor)?.beforeMs;

/** "Free cancellation" is never taken on trust: without a total it can't be claimed. */
export function isScheduleFor(total: TravelMoney | undefined, schedule: RefundSchedule): boolean {
  if (!total) return schedule.freeUntilMs === undefined;
  return (
    schedule.refunds.every(({ refund }) => isInCurrencyOf(total, refund) && refund.minor <= total.minor) &&
    schedule.freeUntilMs === freeUntilMsOf(schedule, total)
  );
}
