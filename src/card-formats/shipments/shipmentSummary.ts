import { isNonEmptyText } from '../../foundation/validate/bounded.ts';
import { withoutAbsent } from '../../foundation/withoutAbsent.ts';
import {
  exactly,
  listOf,
  oneOf,
  optional,
  type ReadBy,
  readerOf,
  record,
  satisfying,
} from '../checks/checks.ts';
import { count } from '../checks/commonFields.ts';
import { SHIPMENT_STAGES } from './shipment.ts';

const text = satisfying(isNonEmptyText);

const readAsSent = readerOf(
  {
    kind: exactly('shipment'),
    merchant: text,
    orderNumber: text,
    stage: oneOf(SHIPMENT_STAGES),
    status: optional(text),
    expectedDeliveryDate: optional(text),
    items: listOf(record({ title: text, quantity: optional(count) }), 0, Infinity),
    /** The order may have more items than the summary lists. */
    itemCount: count,
    tracking: optional(record({ url: text, carrier: optional(text) })),
  },
  { itemCount: ({ itemCount, items }) => itemCount >= items.length },
);
export type ShipmentSummary = ReadBy<typeof readAsSent>;

export function readShipmentSummary(value: unknown): ShipmentSummary | undefined {
  const summary = readAsSent(value);
  if (!summary) return undefined;
  const { items, tracking } = summary;
  return {
    ...summary,
    items: items.map(({ title, quantity }) => withoutAbsent({ title, quantity })),
    ...(tracking && { tracking: withoutAbsent({ url: tracking.url, carrier: tracking.carrier }) }),
  };
}
