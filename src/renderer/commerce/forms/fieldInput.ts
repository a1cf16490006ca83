import {
  isSignInForm,
  looksLikePassword,
  looksLikeUserName,
} from '../../../card-formats/forms/fieldRoles.ts';
import type { UserFormField } from '../../../card-formats/forms/userForm.ts';
import { cardDigitsOf, isCardNumber } from '../../../foundation/model/payments/paymentCard.ts';

export interface FieldInput {
  type: 'text' | 'password' | 'tel' | 'number' | 'date';
  name: string;
  autoComplete: string;
  inputMode?: 'numeric' | 'email' | 'tel';
}

const CARD_NUMBER_TYPES = ['text', 'number'];
const NUMERIC_SECRET_TYPES = ['number', 'tel'];

const named = (name: string) => ({ type: 'text', name, autoComplete: name }) as const;

/** How a field is typed in. A card number is hidden even where the Bot didn't call it a secret. */
export function fieldInputOf(field: UserFormField, fields: readonly UserFormField[], value = ''): FieldInput {
  const { id: name, type, secret } = field;
  const password = { type: 'password', name: 'password', autoComplete: 'current-password' } as const;
  const holdsCardNumber = CARD_NUMBER_TYPES.includes(type) && isCardNumber(cardDigitsOf(value));
  if (holdsCardNumber || (secret && NUMERIC_SECRET_TYPES.includes(type)))
    return { type: 'password', name, autoComplete: 'off', inputMode: 'numeric' };
  switch (type) {
    case 'email':
      return { ...named(isSignInForm(fields) ? 'username' : 'email'), inputMode: 'email' };
    case 'tel':
      return { type, name, autoComplete: 'tel', inputMode: 'tel' };
    case 'password':
      return password;
    case 'otp':
      return { ...named('one-time-code'), inputMode: 'numeric' };
    case 'number':
      return { type, name, autoComplete: 'off', inputMode: 'numeric' };
    case 'date':
      return { type, name, autoComplete: 'off' };
    default:
      if (secret)
        return looksLikePassword(field) ? password : { type: 'password', name, autoComplete: 'off' };
      return looksLikeUserName(field) ? named('username') : { type: 'text', name, autoComplete: 'on' };
  }
}
