import { cardRoleOf, fieldWithRole } from '../../../card-formats/forms/fieldRoles.ts';
import type { FormValues, UserFormField } from '../../../card-formats/forms/userForm.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import {
  cardDigitsOf,
  isCardNumber,
  isSecurityCodeFor,
  parseExpiry,
} from '../../../foundation/model/payments/paymentCard.ts';
import { fitsCountry } from '../../../foundation/model/postal/postalCodes.ts';
import { addressGroupsOf, countryIn } from '../../commerce/forms/address/addressGroups.ts';
import { text } from './messages.ts';

export interface FilledForm {
  fields: readonly UserFormField[];
  values: FormValues;
  nowMs: number;
  /** The ids of dates that are typed in part. They have no value. */
  halfDates: readonly string[];
}

/** By field id, in the form's order. Only what is surely wrong: the site has the last word. */
export const fieldProblemsOf = (form: FilledForm): ReadonlyMap<string, MessageId> =>
  new Map(
    form.fields.flatMap((field) => {
      const problem = problemOf(field, form);
      return problem ? [[field.id, problem]] : [];
    }),
  );

function problemOf(field: UserFormField, form: FilledForm): MessageId | undefined {
  const value = form.values[field.id]?.trim() ?? '';
  if (field.type === 'checkbox') return field.required && value !== 'true' ? text.unticked : undefined;
  // The browser takes the "90" of a year for the year 90.
  if (field.type === 'date' && (value ? value < '1000' : form.halfDates.includes(field.id)))
    return text.badDate;
  if (value === '')
    return field.required ? (field.type === 'select' ? text.unchosen : text.missing) : undefined;
  if (cardRoleOf(field)) return cardProblemOf(field, value, form);
  if (field.type === 'email' && !/^[^\s@]+@[^\s@]+$/.test(value)) return text.badEmail;
  if (field.type === 'tel' && !field.secret && (value.match(/\p{Nd}/gu)?.length ?? 0) < 4)
    return text.badPhone;
  const address = addressGroupsOf(form.fields).find((group) => group['postal-code']?.id === field.id);
  return address && !fitsCountry(countryIn(address, form.values), value) ? text.badPostalCode : undefined;
}

function cardProblemOf(field: UserFormField, value: string, { fields, values, nowMs }: FilledForm) {
  switch (cardRoleOf(field)) {
    case 'cc_number':
      return isCardNumber(cardDigitsOf(value)) ? undefined : text.badCardNumber;
    case 'cc_exp': {
      const expiry = parseExpiry(value);
      if (!expiry) return text.badExpiry;
      // A card holds through the last day of its month.
      return new Date(expiry.year, expiry.month).getTime() <= nowMs ? text.pastExpiry : undefined;
    }
    case 'cc_csc': {
      const digits = cardDigitsOf(values[fieldWithRole(fields, 'cc_number')?.id ?? ''] ?? '');
      const fits = isCardNumber(digits) ? isSecurityCodeFor(digits, value) : /^\p{Nd}{3,4}$/u.test(value);
      return fits ? undefined : text.badSecurityCode;
    }
    default:
      return undefined;
  }
}
