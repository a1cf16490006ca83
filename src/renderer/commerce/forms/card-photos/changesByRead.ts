import type { FormValues } from '../../../../card-formats/forms/userForm.ts';
import { cardDigitsOf } from '../../../../foundation/model/payments/paymentCard.ts';
import type { CardFields } from './cardPhotoFields.ts';

interface CardRead {
  read: CardFields;
  /** What the photos or the camera had filled before. */
  lastRead: CardFields | undefined;
  values: FormValues;
}

/**
 * What the form takes over from a read. Another number is another card's, and what was read of the last card goes, as
 * does its code, which the user may have typed.
 */
export function changesByRead({ read, lastRead, values }: CardRead): FormValues {
  const { cc_number, cc_csc } = values;
  const isRead = (number = '') => cardDigitsOf(number) === cardDigitsOf(read.cc_number ?? '');
  if (!read.cc_number || !cc_number || isRead(cc_number) || isRead(lastRead?.cc_number)) {
    // Such as with its back. What the user has typed since the last read stays.
    const before: FormValues | undefined = lastRead;
    const isTyped = (id: string) => before && values[id] && values[id] !== (before[id] ?? '');
    return Object.fromEntries(Object.entries(read).filter(([id]) => !isTyped(id)));
  }
  const outdated = Object.entries({ ...lastRead, cc_csc }).filter(([id, value]) => values[id] === value);
  return { ...Object.fromEntries(outdated.map(([id]) => [id, ''])), ...read };
}
