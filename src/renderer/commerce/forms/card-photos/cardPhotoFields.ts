import type { CardRole } from '../../../../card-formats/forms/fieldRoles.ts';
import type { CardPhotoRead } from '../../../../contracts/host/cardPhotos.ts';
import {
  CARD_HOLDER_MAX_LENGTH,
  cardDigitsOf,
  expiryOf,
  formatExpiry,
  isCardNumber,
  isSecurityCodeFor,
} from '../../../../foundation/model/payments/paymentCard.ts';

export type CardFields = Partial<Record<CardRole, string>>;

/** Only what passes the checks: a misread value is worse than an empty field. */
export function cardPhotoFieldsOf(read: CardPhotoRead): CardFields {
  if (read.outcome !== 'read') return {};
  const digits = cardDigitsOf(read.number);
  const hasNumber = isCardNumber(digits);
  const expiry = expiryOf(read.expMonth, read.expYear);
  const name = read.cardholderName.trim();
  const { securityCode = '' } = read;
  return {
    ...(hasNumber && { cc_number: read.number }),
    ...(expiry && { cc_exp: formatExpiry(expiry) }),
    ...(name !== '' && name.length <= CARD_HOLDER_MAX_LENGTH && !/\d/.test(name) && { cc_name: name }),
    ...(hasNumber && isSecurityCodeFor(digits, securityCode) && { cc_csc: securityCode }),
  };
}
