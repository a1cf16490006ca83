import { useState } from 'react';
import { ORDER_CANCEL_ANSWER } from '../../../card-formats/orders/orderAnswer.ts';
import { hasOrderExpired, type ReadOrder } from '../../../card-formats/orders/order.ts';
import { checkoutSummaryTail } from '../../../card-formats/orders/purchaseTexts.ts';
import type { SendMessageEntry, TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { RequestEntry } from '../../chat/answers/RequestEntry.tsx';
import { useWidgetAnswer } from '../../chat/answers/useWidgetAnswer.ts';
import { useEntriesSelector } from '../../chat/cards/actions/useEntriesSelector.ts';
import { useCardFacts } from '../../chat/cards/message/useCardFacts.ts';
import { orderOf } from '../../chat/cards/order-outcomes/receipts.ts';
import { widgetOf } from '../../client/entries/widgetState.ts';
import { writeClipboard } from '../../platform/clipboard/writeClipboard.ts';
import { serviceClock } from '../../platform/timing/serviceClock.ts';
import { useNowMs } from '../../platform/timing/useNowMs.ts';
import { type OrderCardStatus, orderCardStatusOf } from './orderCardStatus.ts';
import { OrderCheckoutCard } from './OrderCheckoutCard.tsx';

const isNewestOrder = (entries: readonly TranscriptEntry[], entryId: string): boolean =>
  entries.findLast((entry) => entry.kind === 'send-message' && orderOf(entry) !== undefined)?.id === entryId;

/** An order that a Bot has ready to pay, from the first look to the receipt in a later message. */
export function OrderEntry({ entry, order }: { entry: SendMessageEntry; order: ReadOrder }) {
  const answer = useWidgetAnswer(entry, (given) =>
    given.kind === 'answered' && given.value === ORDER_CANCEL_ANSWER ? 'cancel' : 'pay',
  );
  const { byEntry } = useCardFacts().receipts;
  const isNewest = useEntriesSelector(entry.id, isNewestOrder);
  const tickedMs = useNowMs();
  const [pressedAtMs, setPressedAtMs] = useState(0);
  const send = (value: string) => {
    // The time that the card shows is some seconds old.
    const nowMs = serviceClock.now();
    setPressedAtMs(nowMs);
    if (value === ORDER_CANCEL_ANSWER || !hasOrderExpired(order, nowMs))
      void answer.answer({ kind: 'answered', value });
  };

  const [settledAt, receipts] =
    byEntry.entries().find(([, all]) => all.some(({ orderEntry }) => orderEntry.id === entry.id)) ?? [];
  const receipt = receipts?.find(({ orderEntry }) => orderEntry.id === entry.id);
  const { sent, phase } = answer;
  const given = sent?.kind === 'answered' ? sent.value : undefined;
  const status: OrderCardStatus =
    phase === 'running'
      ? { kind: 'ready' }
      : orderCardStatusOf(order, {
          receipt,
          isSettledElsewhere: settledAt !== entry.id,
          answer: typeof entry.respondedValue === 'string' ? entry.respondedValue : given,
          isNewestOrder: isNewest,
          nowMs: Math.max(tickedMs, pressedAtMs),
          isDismissed: Boolean(entry.widgetDismissed || entry.widgetSkipped) || sent?.kind === 'dismissed',
          canAnswer: answer.canAnswer,
        });
  const description = (widgetOf(entry)?.prompt ?? '') + checkoutSummaryTail(order);
  return (
    <RequestEntry entry={entry} onCopy={() => writeClipboard(description)}>
      <OrderCheckoutCard
        {...{ entry, order, status, answer }}
        isChargedAnyway={receipt !== undefined && receipt.purchase.outcome !== 'failed'}
        onAnswer={send}
      />
    </RequestEntry>
  );
}
