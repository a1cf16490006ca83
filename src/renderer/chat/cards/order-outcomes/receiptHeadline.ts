import type { Texts } from '../../../../foundation/messages/texts.ts';
import type { ReceiptStatus } from './receiptStatus.ts';
import { text } from './messages.ts';

export function receiptHeadlineOf(status: ReceiptStatus, { say }: Texts): string {
  const headline = say(text[status.kind]);
  if (status.kind === 'cancelled') return headline;
  if (status.kind !== 'failed')
    return status.orderNumber
      ? say(text.withNumber, { headline, orderNumber: status.orderNumber })
      : headline;
  if (status.failure === 'card_challenge') return say(text.cardChallenge);
  return status.reason ? say(text.withReason, { headline, reason: status.reason }) : headline;
}
