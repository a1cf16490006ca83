import { type Order, siteOfOrder } from '../../../card-formats/orders/order.ts';
import { isOrderAnswer, ORDER_CANCEL_ANSWER } from '../../../card-formats/orders/orderAnswer.ts';
import type { SendMessageEntry, TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { outcomeOfCall } from '../../chat/answers/answerEntry.ts';
import { orderOf, receiptsIndexOf } from '../../chat/cards/order-outcomes/receipts.ts';
import { entryTimestampOf } from '../../chat/rows/entryTraits.ts';
import type { CartOutcome } from '../../client/cart/cart.ts';
import type { CartLines } from '../../client/cart/cartLines.ts';
import type { StartedCheckout } from '../../client/cart/startedCheckouts.ts';
import { entriesFrom } from '../../client/transcript/placeEvent.ts';
import type { CoordinatorSource } from '../../client/transport/source.ts';
import { CHECKOUT_OPENING, storesOf } from './checkoutPrompt.ts';

export interface CancelSteps {
  agentId: string;
  source: Pick<CoordinatorSource, 'getAgentTranscriptTail' | 'respondToWidget'>;
  startedCheckouts(): Promise<StartedCheckout[]>;
  /** After this, no window asks the Bot for these checkouts. */
  callOff(started: readonly StartedCheckout[]): Promise<void>;
  /** Whether the Bot knows, or will hear, that it isn't to buy. */
  tellBot(sessionId: string): Promise<boolean>;
  free(ids: readonly string[]): Promise<CartOutcome>;
  onOrderCancelled(entryId: string): void;
}

export type CancelProblem = 'paid' | 'elsewhere' | 'failed';

/**
 * Frees the lines of the cart that a Bot is buying. First it ends everything that could still buy them: an open order
 * in the conversation, and a Bot that is still at the shop. Null when all went well.
 */
export async function cancelCheckout(held: CartLines, steps: CancelSteps): Promise<CancelProblem | null> {
  const { startedCheckouts, callOff, tellBot, free } = steps;
  if (held.some(({ checkout }) => checkout?.status === 'paying')) return 'paid';
  const started = await startedCheckouts();
  if (started.length === 0) return 'elsewhere';
  await callOff(started);
  for (const sessionId of new Set(started.map((each) => each.sessionId))) {
    const cancelled = await cancelOrder(sessionId, held, steps);
    if (typeof cancelled === 'string') return cancelled;
    if (cancelled?.isAll) continue;
    if (!(await tellBot(sessionId))) return 'failed';
    // An order may have come before the Bot was told.
    const late = await cancelOrder(sessionId, held, steps);
    if (typeof late === 'string') return late;
  }
  const freed = await free(started.map(({ id }) => id));
  return freed.kind === 'landed' ? null : 'failed';
}

interface CancelledOrder {
  /** Nothing else can come of the checkout. */
  isAll: boolean;
}

/** Cancels the order that came since the checkout began. Null when none is open. */
async function cancelOrder(
  sessionId: string,
  held: CartLines,
  { agentId, source, onOrderCancelled }: CancelSteps,
): Promise<CancelledOrder | null | 'paid' | 'failed'> {
  const startedAtMs = Math.min(...held.map(({ checkout }) => checkout?.startedAtMs ?? Infinity));
  const session = sessionId && { sessionId };
  // Read afresh: the order may have just come, or have been paid in another window.
  async function read() {
    let entries: TranscriptEntry[] = [];
    let beforeSeq: number | undefined;
    do {
      const page = await source.getAgentTranscriptTail(
        { id: agentId, limit: PAGE_ENTRIES, ...session, ...(beforeSeq !== undefined && { beforeSeq }) },
        { demand: 'person' },
      );
      entries = [...entriesFrom(page.entries), ...entries];
      beforeSeq = page.nextBeforeSeq;
    } while (beforeSeq !== undefined && (entries[0]?.timestampMs ?? 0) > startedAtMs);
    return ordersSince(startedAtMs, entries, held);
  }

  const { isPaid, open, isAsked } = await read();
  if (isPaid) return 'paid';
  if (!open) return null;
  const answer = { agentId, entryId: open.id, value: ORDER_CANCEL_ANSWER, ...session };
  const { kind } = await outcomeOfCall(source.respondToWidget(answer), null);
  if (kind !== 'landed') {
    // Perhaps only the reply was lost, or another answer came first.
    const now = await read();
    if (now.isPaid) return 'paid';
    if (now.open) return 'failed';
  }
  onOrderCancelled(open.id);
  // With a card for each store, the Bot would go on to the next. And the request for the cart may still be on its way,
  // so that this order came from another one.
  return { isAll: isAsked && (storesOf(held).length === 1 || orderOf(open)?.bulkPayments !== undefined) };
}

const PAGE_ENTRIES = 100;

const isWithin = (site: string, other: string) =>
  site !== '' && (`.${site}`.endsWith(`.${other}`) || `.${other}`.endsWith(`.${site}`));

/** Whether an order pays a shop of the cart: while the Bot is at the checkout, it may offer something else too. */
function isOfCart({ merchant, bulkPayments = [] }: Order, held: CartLines): boolean {
  const payees = [merchant, ...bulkPayments.map(({ payee, site }) => ({ name: payee, url: site }))];
  return held.some(({ item: { store, offerUrl } }) => {
    const site = siteOfOrder({ merchant: { name: store.name, url: store.siteUrl || offerUrl } });
    return payees.some(
      (payee) =>
        payee.name.toLowerCase() === store.name.toLowerCase() ||
        isWithin(siteOfOrder({ merchant: payee }), site),
    );
  });
}

function ordersSince(startedAtMs: number, entries: readonly TranscriptEntry[], held: CartLines) {
  const receipts = [...receiptsIndexOf(entries).byEntry.values()].flat();
  // An order that was placed still counts: what it bought leaves the cart a moment after the receipt has come.
  const settled = new Set(
    receipts.flatMap(({ orderEntry, purchase }) => (purchase.outcome === 'placed' ? [] : orderEntry.id)),
  );
  const orders = entries.filter((entry): entry is SendMessageEntry => {
    if (entry.kind !== 'send-message' || settled.has(entry.id)) return false;
    const order = orderOf(entry);
    return order !== undefined && (entryTimestampOf(entry) ?? 0) >= startedAtMs && isOfCart(order, held);
  });
  const isRequest = (entry: TranscriptEntry) =>
    entry.kind === 'message' && entry.role === 'user' && entry.content.startsWith(CHECKOUT_OPENING);
  return {
    /** Whether the Bot knows of the checkout. */
    isAsked: entries.some((entry) => isRequest(entry) && (entryTimestampOf(entry) ?? 0) >= startedAtMs),
    /** The Bot has bought it, or is paying and hasn't told yet how that ended. */
    isPaid: orders.some(
      ({ respondedValue: answer }) =>
        typeof answer === 'string' && answer !== ORDER_CANCEL_ANSWER && isOrderAnswer(answer),
    ),
    open: orders.findLast(
      ({ respondedValue, widgetDismissed, widgetSkipped }) =>
        typeof respondedValue !== 'string' && !widgetDismissed && !widgetSkipped,
    ),
  };
}
