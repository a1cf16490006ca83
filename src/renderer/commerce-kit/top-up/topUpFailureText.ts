import { isKeyOf } from '../../../foundation/validate/records.ts';
import { text as cardTexts } from '../card-entry/messages.ts';
import type { Translate } from '../texts/i18n.ts';
import { hostTexts } from '../texts/messages.ts';
import { text } from './messages.ts';
import type { TopUpFailure } from './topUpForm.ts';

const errorTexts = {
  PERMISSION_DENIED: text.onlyAdmins,
  RATE_LIMITED: text.tooMany,
  PAYMENT_METHOD_REQUIRED: hostTexts.addPaymentMethodFirst,
  PAYMENT_METHOD_NOT_CHOSEN: cardTexts.chooseCard,
};

export function topUpFailureText(failure: TopUpFailure, t: Translate): string {
  if (failure.kind === 'declined') return t(failure.retriable ? text.declined : text.notCompleted);
  const { code = '' } = failure;
  return t(isKeyOf(errorTexts, code) ? errorTexts[code] : text.requestFailed);
}
