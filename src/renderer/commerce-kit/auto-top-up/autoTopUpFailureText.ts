import { formatMoneyAmount } from '../formatMoney.ts';
import type { Translate } from '../texts/i18n.ts';
import { topUpFailureText } from '../top-up/topUpFailureText.ts';
import type { TopUpFailure } from '../top-up/topUpForm.ts';
import { text } from './messages.ts';

/** If the rule was saved but its purchase failed, nobody should think that they have to set the rule up again. */
export function autoTopUpFailureText(failure: TopUpFailure, locale: string, t: Translate): string {
  const { savedRule } = failure;
  // With a card to choose, the form says which step is next.
  if (!savedRule || (failure.kind === 'error' && failure.code === 'PAYMENT_METHOD_NOT_CHOSEN'))
    return topUpFailureText(failure, t);
  const lacksMethod = failure.kind === 'error' && failure.code === 'PAYMENT_METHOD_REQUIRED';
  const message =
    failure.kind === 'declined' ? text.declined : lacksMethod ? text.methodMissing : text.chargeFailed;
  const topUpAmount = formatMoneyAmount(savedRule.amount, locale, { trailingZeroDisplay: 'stripIfInteger' });
  return t(message, { topUpAmount });
}
