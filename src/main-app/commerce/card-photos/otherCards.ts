import type { CardExpiry } from '../../../foundation/model/payments/paymentCard.ts';
import { datesIn, isSameMonth } from './expiry.ts';
import { EXPIRY_LABEL, OTHER_DATE_LABEL } from './labels.ts';
import { normalizeDigits, type PhotoLines, type UsedLines } from './recognisedText.ts';

const MASKED_NUMBER = /(?:[*•●·]\s?[*•●·]|xx|ending(?: in| with)?)[\s-]*\d?(\d{4})(?!\d)/gi;
const BANK_ACCOUNT = /\b(?:routing|iban|sort code|acc(?:oun)?t\.? (?:no|number))\b/i;
const DATE_LINE = /^[\d\s/-]+$/;

export interface PhotoSummary {
  texts: string[];
  masked: boolean;
  showsNumber: boolean;
  expiries: CardExpiry[];
  /** The dates that the photo gives as its card's expiry. */
  cardExpiries: CardExpiry[];
}

const maskedEndingsOf = (lines: PhotoLines) =>
  lines.flatMap(({ text }) => [...normalizeDigits(text).matchAll(MASKED_NUMBER)].map(([, ending]) => ending));

export const showsLastFour = (text: string, lastFour: string): boolean =>
  new RegExp(`${lastFour}(?!\\d)`).test(normalizeDigits(text));

export const summarizeCardPhotos = (photos: readonly PhotoLines[], usedLines: UsedLines): PhotoSummary[] =>
  photos.map((lines) => {
    const texts = lines.map(({ text }) => text);
    const masked = maskedEndingsOf(lines).length > 0;
    const showsNumber = lines.some((line) => usedLines.has(line));
    const labelled = texts.filter(
      (text, index) => EXPIRY_LABEL.test(text) || EXPIRY_LABEL.test(texts[index - 1] ?? ''),
    );
    // A photo with masked numbers is a list of cards, in which a bare date may be any card's.
    const bare = showsNumber && !masked ? texts.filter((text) => DATE_LINE.test(text)) : [];
    return {
      texts,
      masked,
      showsNumber,
      expiries: texts.filter((text) => !OTHER_DATE_LABEL.test(text)).flatMap(datesIn),
      cardExpiries: (labelled.length > 0 ? labelled : bare).flatMap(datesIn),
    };
  });

/** Whether a photo without the number shows the end of another one, or a bank account. */
export function showsOtherCard(
  lines: PhotoLines,
  { lastFour, usedLines, bankAccounts }: { lastFour: string; usedLines: UsedLines; bankAccounts: boolean },
): boolean {
  if (lines.some((line) => usedLines.has(line))) return false;
  if (maskedEndingsOf(lines).some((ending) => ending !== lastFour)) return true;
  return bankAccounts && lines.some(({ text }) => BANK_ACCOUNT.test(text));
}

/** The photos, by index, whose security code may not be this card's. */
export function otherCardPhotosOf(card: {
  summaries: readonly PhotoSummary[];
  photos: readonly PhotoLines[];
  number: string;
  expiry: CardExpiry | undefined;
  usedLines: UsedLines;
}): Set<number> {
  const { summaries, photos, expiry, usedLines } = card;
  const lastFour = card.number.slice(-4);
  const agrees = (dates: readonly CardExpiry[]) =>
    expiry !== undefined && dates.some((date) => isSameMonth(date, expiry));
  const isConfirmed = summaries.some(({ showsNumber, expiries }) => showsNumber && agrees(expiries));
  const bySight = photos.map((lines) => showsOtherCard(lines, { lastFour, usedLines, bankAccounts: false }));

  const hasOtherExpiry = ({ expiries, showsNumber }: PhotoSummary) =>
    expiry !== undefined && expiries.length > 0 && !agrees(expiries) && (!showsNumber || isConfirmed);
  const isSameCard = ({ showsNumber, texts, cardExpiries }: PhotoSummary) =>
    showsNumber || agrees(cardExpiries) || texts.some((text) => showsLastFour(text, lastFour));
  // With another card in the set, a photo has to show that it belongs to this one.
  const isOther = (summary: PhotoSummary, index: number) =>
    bySight[index] || hasOtherExpiry(summary) || (bySight.includes(true) && !isSameCard(summary));
  return new Set(summaries.flatMap((summary, index) => (isOther(summary, index) ? [index] : [])));
}
