import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import type { SavedPaymentMethod } from '../../client/credits/prepaid.ts';
import type { Translate } from '../texts/i18n.ts';
import { text } from './messages.ts';

/** Brands whose name isn't the service's word with a capital. */
const brandNames: Readonly<Record<string, string>> = {
  amex: 'American Express',
  american_express: 'American Express',
  diners: 'Diners Club',
  jcb: 'JCB',
  mastercard: 'Mastercard',
  unionpay: 'UnionPay',
};
const typeNames: Readonly<Record<string, MessageId>> = {
  card: text.card,
  sepa_debit: text.sepaDebit,
  us_bank_account: text.bankAccount,
};
const hidden = '••••';

export function paymentMethodLabel(method: SavedPaymentMethod, t: Translate): string {
  const { paymentType, displayBrand: brand, last4 } = method;
  if (paymentType === 'sepa_debit' && last4) return `${t(text.sepaDebit)} ${hidden} ${last4}`;
  if (brand && last4)
    return `${brandNames[brand.toLowerCase()] ?? brand[0]!.toUpperCase() + brand.slice(1)} ${hidden} ${last4}`;
  const name = typeNames[paymentType];
  return name ? t(name) : paymentType;
}

/** A card is good until its month has ended. */
export const paymentMethodUnusable = (
  { expMonth, expYear }: SavedPaymentMethod,
  nowMs: number = Date.now(),
): boolean => Boolean(expMonth && expYear) && nowMs >= new Date(expYear!, expMonth!).getTime();

export const paymentMethodDetail = (
  method: SavedPaymentMethod,
  t: Translate,
  locale: string,
): string | undefined =>
  paymentMethodUnusable(method)
    ? t(text.expired, {
        month: new Intl.DateTimeFormat(locale, { month: 'short', year: 'numeric' }).format(
          new Date(method.expYear!, method.expMonth! - 1),
        ),
      })
    : undefined;
