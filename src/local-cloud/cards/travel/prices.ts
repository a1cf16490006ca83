import type { RefundSchedule } from '../../../card-formats/hotels/refundSchedule.ts';
import { type TravelMoney, travelMoneyOf } from '../../../card-formats/money/money.ts';
import { HOUR_MS } from '../../../foundation/timing/durations.ts';
import type { Scene } from '../showcase.ts';

/** As long as a name on a card may be, and with nowhere to break. */
export const LONGEST_NAME = 'W'.repeat(200);

/** The variant `odd` has large prices in a currency without cents. */
export const moneyIn = ({ variant }: Scene, euros: number): TravelMoney =>
  travelMoneyOf(
    variant === 'odd' ? { amount: euros * 27_000, currency: 'VND' } : { amount: euros, currency: 'EUR' },
  );

/** The variant `stale` was looked up so long ago that its prices have run out. */
export function priceTimesIn({ variant, nowMs }: Scene) {
  const checkedAtMs = Math.round(nowMs) - (variant === 'stale' ? 2 * HOUR_MS : 0);
  return { checkedAtMs, goodUntilMs: checkedAtMs + HOUR_MS };
}

export function freeCancellationUntil(date: string, refund: TravelMoney): RefundSchedule {
  const beforeMs = Date.parse(`${date}T18:00Z`);
  return { refunds: [{ beforeMs, refund }], freeUntilMs: beforeMs };
}
