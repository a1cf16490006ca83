import { isUnknownRecord } from '../../../foundation/validate/records.ts';

/** Lines are told apart by identity: the same text on two photos is two lines. */
export interface TextLine {
  readonly text: string;
}

export type PhotoLines = readonly TextLine[];
export type PhotoBlocks = readonly PhotoLines[];
/** The lines that the card's number was read from. */
export type UsedLines = ReadonlySet<TextLine>;

const isLine = (value: unknown): value is TextLine =>
  isUnknownRecord(value) && typeof value.text === 'string';

export const isPhotoBlocks = (value: unknown): value is PhotoBlocks =>
  Array.isArray(value) && value.every((block) => Array.isArray(block) && block.every(isLine));

const LOOKALIKES: Record<string, string> = { O: '0', o: '0', I: '1', l: '1', '|': '1', S: '5', B: '8' };

/** Mends embossed digits that recognition has read as letters, in words that otherwise hold only digits. */
export const normalizeDigits = (text: string): string =>
  text
    .normalize('NFKC')
    .replace(/(?<![\p{L}\d])[\dOoIl|SB]{2,}(?![\p{L}\d])/gu, (word) =>
      /\d/.test(word) ? word.replace(/\D/g, (letter) => LOOKALIKES[letter] ?? letter) : word,
    );

/** A line of the bank's small print, whose digits are a phone number or part of an address. */
export const isContactLine = ({ text }: TextLine): boolean =>
  /www\.|https?:|\b(?:call|tel|phone|customer service|p\.? ?o\.? box)\b|\b\d{3}[-.]\d{3}[-.]\d{4}\b/i.test(
    text,
  );
