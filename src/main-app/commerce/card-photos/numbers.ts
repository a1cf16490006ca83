import {
  brandOf,
  CARD_NUMBER_MAX_DIGITS,
  CARD_NUMBER_MIN_DIGITS,
  isCardNumber,
} from '../../../foundation/model/payments/paymentCard.ts';
import { normalizeDigits } from './recognisedText.ts';

export interface NumberCandidate {
  digits: string;
  /** Cards print their number in groups of four digits or more. */
  wholeGroups: boolean;
}

/** Every way to read a card number out of neighbouring groups of digits. */
function cardNumberCandidatesOf(groups: readonly string[]): NumberCandidate[] {
  const candidates: NumberCandidate[] = [];
  for (const start of groups.keys()) {
    let digits = '';
    let wholeGroups = true;
    for (const group of groups.slice(start, start + CARD_NUMBER_MAX_DIGITS)) {
      digits += group;
      wholeGroups &&= group.length >= 4;
      if (digits.length > CARD_NUMBER_MAX_DIGITS) break;
      if (isCardNumber(digits)) candidates.push({ digits, wholeGroups });
    }
  }
  // Recognition may have run the number together with the code after it.
  const unbroken = groups.length === 1 ? (groups[0] ?? '') : '';
  for (let length = CARD_NUMBER_MIN_DIGITS; length < unbroken.length; length++) {
    const digits = unbroken.slice(0, length);
    if (isCardNumber(digits)) candidates.push({ digits, wholeGroups: true });
  }
  return candidates;
}

export const hasStandardLength = (digits: string): boolean => brandOf(digits)?.lengths[0] === digits.length;

const scoreOf = ({ digits, wholeGroups }: NumberCandidate) =>
  (hasStandardLength(digits) ? 4 : 0) + (wholeGroups ? 2 : 0) + (brandOf(digits) ? 1 : 0);

/** The best number of each run of digits; of an unbroken run that could be cut in several places, all. */
export function cardNumbersInLine(text: string): string[] {
  const runs = normalizeDigits(text).match(/\d+(?:[ \-.]\d+)*/g) ?? [];
  return runs.flatMap((run) => {
    const groups = run.split(/[ \-.]/);
    const candidates = cardNumberCandidatesOf(groups);
    const isAmbiguous = groups.length === 1 && !hasStandardLength(run);
    const kept = isAmbiguous
      ? candidates
      : candidates.toSorted((a, b) => scoreOf(b) - scoreOf(a)).slice(0, 1);
    return kept.map(({ digits }) => digits);
  });
}
