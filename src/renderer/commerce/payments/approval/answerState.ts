import type { SpendRequest } from '../../../../card-formats/orders/spendRequest.ts';
import type { SettledOutcome } from '../../../chat/answers/SettledLine.tsx';
import type { VirtualCardAnswerGiven } from '../../../client/answers/answerKinds.ts';
import type { MessageId } from '../../../../foundation/messages/defineMessages.ts';
import { text } from './messages.ts';

/** What the backend says when the user refused in order to pay in another way. */
const PAYS_ANOTHER_WAY = 'You chose another way to pay.';

interface AnsweredSpend {
  outcome: SettledOutcome;
  label: MessageId;
}

const GIVEN: Record<VirtualCardAnswerGiven, AnsweredSpend> = {
  approved: { outcome: 'granted', label: text.approvedHere },
  'approved-in-link': { outcome: 'granted', label: text.finishInLink },
  denied: { outcome: 'refused', label: text.denied },
  'pay-another-way': { outcome: 'refused', label: text.paidAnotherWay },
  // It may have been approved in another window, so the label doesn't mention a charge.
  expired: { outcome: 'closed', label: text.closed },
};

/**
 * How a request was answered: according to the entry, or to this window until the entry knows. Undefined while it is
 * open.
 */
export function answeredSpendOf(
  { status, denialMessage }: Pick<SpendRequest, 'status' | 'denialMessage'>,
  given: VirtualCardAnswerGiven | undefined,
): AnsweredSpend | undefined {
  switch (status) {
    case 'pending':
      return given && GIVEN[given];
    case 'approved':
      return { outcome: 'granted', label: text.approved };
    case 'denied':
      return GIVEN[denialMessage === PAYS_ANOTHER_WAY ? 'pay-another-way' : 'denied'];
    case 'expired':
      return { outcome: 'closed', label: text.expired };
    default:
      return { outcome: 'closed', label: text.closed };
  }
}
