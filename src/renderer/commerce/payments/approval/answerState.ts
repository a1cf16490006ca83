import type { SpendRequest } from '../../../../card-formats/orders/spendRequest.ts';
import type { SettledOutcome } from '../../../chat/answers/SettledLine.tsx';
import type { VirtualCardAnswerGiven } from '../../../client/answers/answerKinds.ts';
import type { MessageId } from '../../../../foundation/messages/defineMessages.ts';
import { text } from './messages.ts';

/** The backend's words for a refusal by which the user pays in another way. */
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
  // Perhaps it was approved in another window, so nothing is said of a charge.
  expired: { outcome: 'closed', label: text.closed },
};

/** How a request was answered: by the entry, or until that knows, here. Nothing while it is open. */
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
