import type { PhotoBlocks, PhotoLines } from './recognisedText.ts';

const NAME_LABEL = /^\s*(?:card ?holder(?: name)?|name on card|name)\b:?\s*/i;
/** Two to five words that begin with a capital. */
const NAME = /^\p{Lu}[\p{L}'’.-]*(?: \p{Lu}[\p{L}'’.-]*){1,4}$/u;
/** What cards print beside the name. */
const CARD_WORDS = new Set(
  `account american amex authorised authorized back bank banking business card cardholder cash classic code corporate
  credit customer date debit discover elite exp expires expiry express federal financial from gold good holder inc
  infinite international issued ltd master mastercard member name not number platinum preferred prepaid reserve rewards
  savings security service signature signed since thru union unless unlimited until valid visa world`.split(
    /\s+/,
  ),
);

const tidy = (text: string) => text.trim().replace(/\s+/g, ' ');
const isName = (text: string) =>
  NAME.test(text) &&
  !text
    .toLowerCase()
    .split(/[ .]/)
    .some((word) => CARD_WORDS.has(word));

export function cardholderNameOf(
  photos: readonly PhotoLines[],
  blocks: readonly PhotoBlocks[],
): string | undefined {
  const labelled = photos.flatMap((lines) =>
    lines.flatMap(({ text }, index) =>
      NAME_LABEL.test(text) ? [tidy(text.replace(NAME_LABEL, '') || (lines[index + 1]?.text ?? ''))] : [],
    ),
  );
  const namesIn = (lines: PhotoLines) => lines.map(({ text }) => tidy(text)).filter(isName);
  const besideDigits = blocks.flat().filter((block) => block.some(({ text }) => /\d{4}|\d\/\d/.test(text)));
  // The bank's name stands at the top of a card, the holder's at the bottom, and mostly in capitals.
  const inCapitals = photos
    .flatMap((lines) => namesIn(lines).toReversed())
    .filter((name) => name === name.toUpperCase());
  return (
    labelled.find(isName) ?? besideDigits.flatMap((block) => namesIn(block).toReversed())[0] ?? inCapitals[0]
  );
}
