import type { FormValues } from '../../../../card-formats/forms/userForm.ts';
import type { VaultCredential } from '../../../../contracts/host/vault.ts';
import type { MessageId } from '../../../../foundation/messages/defineMessages.ts';
import {
  formatExpiry,
  isCardNumber,
  isSecurityCodeFor,
  parseExpiry,
} from '../../../../foundation/model/payments/paymentCard.ts';
import type { SavedAddress } from '../../../client/vault/vault.ts';
import { addressValuesOf, tooLongAddressFields } from '../parts/addressFields.ts';
import { text as shared } from '../parts/messages.ts';
import { text } from './messages.ts';

/** The fields of the card itself. Those of its address are in `parts/addressFields.ts`. */
export type CardFieldId = 'cc_number' | 'cc_exp' | 'cc_csc' | 'cc_name' | 'cc_nickname' | 'cc_notes';

export type BillingChoice =
  | { kind: 'none' }
  | { kind: 'saved'; id: string }
  /** The address is in the form's fields. */
  | { kind: 'new'; savesContact: boolean };

export function savedCardValuesOf({ card, notes }: VaultCredential): FormValues {
  if (!card) return {};
  return {
    cc_exp: formatExpiry({ month: card.expMonth, year: card.expYear }),
    cc_name: card.holderName,
    cc_nickname: card.nickname,
    cc_notes: notes,
    ...addressValuesOf('billing', card.billingAddress),
  };
}

/** An address whose contact is gone is the card's own. */
export function savedBillingOf({ card }: VaultCredential, contacts: readonly SavedAddress[]): BillingChoice {
  const contact = contacts.find(({ id }) => id === card?.billingAddressId);
  if (contact) return { kind: 'saved', id: contact.id };
  return card?.billingAddress.line1 ? { kind: 'new', savesContact: false } : { kind: 'none' };
}

interface CardCheck {
  values: FormValues;
  billing: BillingChoice;
  /** The number and code of a saved card can't be changed. */
  isNew: boolean;
  nowMs: number;
}

/** By field id. */
export function cardProblemsOf({ values, billing, isNew, nowMs }: CardCheck): ReadonlyMap<string, MessageId> {
  const { cc_number = '', cc_exp = '', cc_csc = '' } = values;
  const problems = new Map<string, MessageId>();
  const isNumber = isCardNumber(cc_number);
  if (isNew && !isNumber) problems.set('cc_number', text.badNumber);
  const expiry = parseExpiry(cc_exp);
  if (!expiry) problems.set('cc_exp', text.badExpiry);
  // A card holds through the last day of its month.
  else if (isNew && new Date(expiry.year, expiry.month).getTime() <= nowMs)
    problems.set('cc_exp', text.expired);
  const isCode = isNumber ? isSecurityCodeFor(cc_number, cc_csc) : /^\d{3,4}$/.test(cc_csc);
  if (isNew && !isCode) problems.set('cc_csc', text.badCode);
  if (billing.kind === 'new' && !values['billing_line1']?.trim())
    problems.set('billing_line1', shared.missingStreet);
  if (billing.kind === 'new')
    for (const id of tooLongAddressFields('billing', values)) problems.set(id, shared.tooLong);
  return problems;
}
