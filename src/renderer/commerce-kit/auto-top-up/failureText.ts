import type { AutoTopUp } from '../../client/payments/prepaid.ts';
import { shortAmount } from '../amounts/issueText.ts';
import type { Translate } from '../texts/i18n.ts';
import { topUpFailureText } from '../top-up/failureText.ts';
import type { TopUpFailure } from '../top-up/topUpForm.ts';
import { text } from './messages.ts';

/** A charge may fail whose rule was saved. */
export function autoTopUpFailureText(
  failure: TopUpFailure,
  savedRule: AutoTopUp | null,
  locale: string,
  t: Translate,
): string {
  if (!failure.ruleSaved || !savedRule) return topUpFailureText(failure, t);
  const topUpAmount = shortAmount(savedRule.amount, locale);
  if (failure.kind === 'declined') return t(text.declined, { topUpAmount });
  return t(failure.code === 'PAYMENT_METHOD_REQUIRED' ? text.methodRequired : text.failed, { topUpAmount });
}
