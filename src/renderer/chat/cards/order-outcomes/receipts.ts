import { cardListOf } from '../../../../card-formats/entryCards.ts';
import {
  type Order,
  purchaseLineOf,
  type ReadOrder,
  readOrder,
} from '../../../../card-formats/orders/order.ts';
import type { PurchaseCard } from '../../../../card-formats/orders/purchase.ts';
import type { SendMessageEntry, TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { isUnknownRecord } from '../../../../foundation/validate/records.ts';
import { entryTextOf, payloadListOf } from '../../rows/entryTraits.ts';

/** An order with the purchase that settles it. */
export interface Receipt {
  orderEntry: SendMessageEntry;
  order: Order;
  purchase: PurchaseCard;
}

export interface ReceiptsIndex {
  byEntry: ReadonlyMap<string, readonly Receipt[]>;
  /** Their text says no more than a receipt does, here or in a later message, so it isn't drawn. */
  repeatingEntryIds: ReadonlySet<string>;
}

export const NO_RECEIPTS: ReceiptsIndex = { byEntry: new Map(), repeatingEntryIds: new Set() };

const ordersRead = new WeakMap<SendMessageEntry, ReadOrder | undefined>();

export function orderOf(entry: SendMessageEntry): ReadOrder | undefined {
  const { type, widget } = entry.message;
  if (type !== 'widget' || !isUnknownRecord(widget)) return undefined;
  if (!ordersRead.has(entry)) ordersRead.set(entry, readOrder(widget.order));
  return ordersRead.get(entry);
}

const receiptsMade = new WeakMap<PurchaseCard, Receipt>();

/** The same object for the same order and purchase, so that an unchanged index can be recognised. */
function receiptOf(parts: Receipt): Receipt {
  const known = receiptsMade.get(parts.purchase);
  if (known?.orderEntry === parts.orderEntry) return known;
  receiptsMade.set(parts.purchase, parts);
  return parts;
}

/** The latest report holds, but a placed order stays placed: a second attempt that failed hasn't undone the charge. */
const overrules = (later: PurchaseCard, earlier: PurchaseCard | undefined) =>
  earlier?.outcome !== 'placed' || later.outcome === 'placed';

const purchasesOfEntry = (entry: TranscriptEntry): PurchaseCard[] =>
  cardListOf(entry)?.items.flatMap(({ card }) => (card.kind === 'purchase' ? card : [])) ?? [];

const onlyReports = (entry: TranscriptEntry, order: Order, purchase: PurchaseCard) =>
  payloadListOf(entry, 'images').length === 0 &&
  payloadListOf(entry, 'attachments').length === 0 &&
  entryTextOf(entry)?.trim() === purchaseLineOf(order, purchase);

const saysSame = (order: Order, a: PurchaseCard, b: PurchaseCard) =>
  purchaseLineOf(order, a) === purchaseLineOf(order, b);

/** Each order has at most one receipt, under the entry that settles it. Gives `previous` when nothing has changed. */
export function receiptsIndexOf(entries: readonly TranscriptEntry[], previous = NO_RECEIPTS): ReceiptsIndex {
  const orders = new Map<string, Omit<Receipt, 'purchase'>>();
  const reports: { entry: TranscriptEntry; purchase: PurchaseCard }[] = [];
  const settlements = new Map<string, (typeof reports)[number]>();
  for (const entry of entries) {
    if (entry.kind !== 'send-message' || entry.streaming) continue;
    const order = orderOf(entry);
    if (order) orders.set(order.orderId, { orderEntry: entry, order });
    for (const purchase of purchasesOfEntry(entry)) {
      // No receipt tells of a second attempt that failed, so its message must.
      if (!overrules(purchase, settlements.get(purchase.orderId)?.purchase)) continue;
      reports.push({ entry, purchase });
      settlements.set(purchase.orderId, { entry, purchase });
    }
  }

  const byEntry = new Map<string, Receipt[]>();
  for (const [orderId, { entry, purchase }] of settlements) {
    const ordered = orders.get(orderId);
    if (!ordered) continue;
    byEntry.set(entry.id, [...(byEntry.get(entry.id) ?? []), receiptOf({ ...ordered, purchase })]);
  }
  const repeatingEntryIds = new Set(
    reports.flatMap(({ entry, purchase }) => {
      const order = orders.get(purchase.orderId)?.order;
      const settling = settlements.get(purchase.orderId)?.purchase;
      // An earlier report that says something else, such as another order number, stays: no receipt shows that.
      return order && settling && onlyReports(entry, order, purchase) && saysSame(order, purchase, settling)
        ? entry.id
        : [];
    }),
  );
  const index = { byEntry, repeatingEntryIds };
  return isSameIndex(index, previous) ? previous : index;
}

const isSameIndex = (a: ReceiptsIndex, b: ReceiptsIndex) =>
  a.byEntry.size === b.byEntry.size &&
  a.repeatingEntryIds.symmetricDifference(b.repeatingEntryIds).size === 0 &&
  a.byEntry.entries().every(([entryId, receipts]) => {
    const others = b.byEntry.get(entryId);
    return (
      others?.length === receipts.length && receipts.every((receipt, index) => receipt === others[index])
    );
  });
