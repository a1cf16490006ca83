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
 * What a read changes in the form. Another number means another card: what was read from the last one is emptied, and
 * so is its code, even if the user typed that.
 */
export function changesByRead({ read, lastRead, values }: CardRead): FormValues {
  const { cc_number, cc_csc } = values;
  const isRead = (number = '') => cardDigitsOf(number) === cardDigitsOf(read.cc_number ?? '');
  if (!read.cc_number || !cc_number || isRead(cc_number) || isRead(lastRead?.cc_number)) {
    // Counts as the same card, such as when its back is read. What the user has typed since the last read stays.
    const before: FormValues | undefined = lastRead;
    const isTyped = (id: string) => before && values[id] && values[id] !== (before[id] ?? '');
    return Object.fromEntries(Object.entries(read).filter(([id]) => !isTyped(id)));
  }
  const outdated = Object.entries({ ...lastRead, cc_csc }).filter(([id, value]) => values[id] === value);
  return { ...Object.fromEntries(outdated.map(([id]) => [id, ''])), ...read };
}
