import { travelMoneyOf } from '../../../../card-formats/money/money.ts';
import type { Order } from '../../../../card-formats/orders/order.ts';
import type { OrderCharge, OrderFlight, OrderItem } from '../../../../card-formats/orders/orderLines.ts';

export interface LineItemSummary {
  contents:
    | { kind: 'flights'; legs: readonly OrderFlight[] }
    | { kind: 'items'; items: readonly OrderItem[] };
  count: number;
  /** In the currency's minor units. Null unless there are both items and charges. */
  subtotalCents: number | null;
  charges: readonly OrderCharge[];
}

export function lineItemSummaryOf({
  items,
  charges,
  flights = [],
}: Pick<Order, 'items' | 'charges' | 'flights'>): LineItemSummary | undefined {
  const subtotalCents =
    items.length > 0 && charges.length > 0
      ? items.reduce((sum, { amount }) => sum + travelMoneyOf(amount).minor, 0)
      : null;
  if (flights.length > 0)
    return { contents: { kind: 'flights', legs: flights }, count: flights.length, subtotalCents, charges };
  if (items.length === 0) return undefined;
  const count = items.reduce((sum, { quantity = 1 }) => sum + quantity, 0);
  return { contents: { kind: 'items', items }, count, subtotalCents, charges };
}
