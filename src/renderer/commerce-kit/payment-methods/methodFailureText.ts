import { isKeyOf } from '../../../foundation/validate/records.ts';
import { CommerceBusinessError } from '../businessError.ts';
import type { Translate } from '../texts/i18n.ts';
import { declineTexts, text } from './messages.ts';

export const declineReasonMessage = (reason: string, t: Translate): string =>
  t(isKeyOf(declineTexts, reason) ? declineTexts[reason] : declineTexts.other);

const codeTexts = {
  PERMISSION_DENIED: text.onlyAdmins,
  CARD_ENTRY_MISSING: text.cardEntryFailed,
  SETUP_ACTION_FAILED: declineTexts.AUTHENTICATION_FAILED,
};

/** Says why a payment method wasn't added or changed. */
export function methodFailureText(error: unknown, t: Translate): string {
  if (!(error instanceof CommerceBusinessError)) return t(text.requestFailed);
  const { code, declineReason } = error;
  if (declineReason !== undefined) return declineReasonMessage(declineReason, t);
  return t(isKeyOf(codeTexts, code) ? codeTexts[code] : text.requestFailed);
}
