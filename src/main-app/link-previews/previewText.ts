import { textStart } from '../../foundation/plain-text/textStart.ts';

const NAMED_REFERENCES = [
  [/&amp;|&#38;/gi, '&'],
  [/&lt;|&#60;/gi, '<'],
  [/&gt;|&#62;/gi, '>'],
  [/&quot;|&#34;/gi, '"'],
  [/&apos;|&#39;/gi, "'"],
  [/&nbsp;/gi, ' '],
] as const;

const characterOf = (codePoint: number) =>
  codePoint > 0x10ffff ? '\ufffd' : String.fromCodePoint(codePoint);

/** The ampersand goes first, which also mends the many pages that escape their texts twice. */
export const decodeHtmlEntities = (text: string): string =>
  NAMED_REFERENCES.reduce((decoded, [reference, character]) => decoded.replace(reference, character), text)
    .replace(/&#(\d+);/g, (_, digits: string) => characterOf(Number(digits)))
    .replace(/&#x([\da-f]+);/gi, (_, digits: string) => characterOf(Number.parseInt(digits, 16)));

const MOST_CHARACTERS = { title: 200, description: 400, siteName: 80 };

/** One line, without the controls that could turn the words around it backwards. */
export function cleanPreviewText(text: string | undefined, field: keyof typeof MOST_CHARACTERS): string {
  const line = decodeHtmlEntities(text ?? '')
    .replace(/\p{Bidi_Control}/gu, '')
    .replace(/[\s\p{Cc}]+/gu, ' ')
    .trim();
  const most = MOST_CHARACTERS[field];
  const cut = line.length > most ? `${textStart(line, most - 1)}…` : line;
  return cut.toWellFormed();
}
