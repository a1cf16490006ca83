import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { findCodeFences, replaceRanges } from '../../../../foundation/plain-text/codeRanges.ts';
import { markdownToPlainText } from '../../../../foundation/plain-text/plainText.ts';
import { findFormulas } from './formulas.ts';

/** Far more than is read aloud: the transcript shows the rest. */
const LONGEST = 100_000;

const markdownOf = (entry: TranscriptEntry): string => {
  if (entry.kind === 'message') return entry.role === 'user' || entry.isStreaming ? '' : entry.content;
  if (entry.kind !== 'send-message' || entry.streaming || entry.message.type !== 'text') return '';
  return typeof entry.message.content === 'string' ? entry.message.content : '';
};

/**
 * The words of a finished answer, without code and formulas, and with links reduced to their text. Empty for other
 * entries.
 */
export const readAloudTextOf = (entry: TranscriptEntry): string => spokenFormOf(markdownOf(entry));

/** A single letter or number is part of its sentence. */
const spokenFormulaOf = (written: string): string =>
  /^(?:\$+|\\.)\s*([\p{L}\p{N}]+)\s*(?:\$+|\\.)$/u.exec(written)?.[1] ?? '';

export function spokenFormOf(markdown: string): string {
  const prose = replaceRanges(markdown, findCodeFences(markdown), () => '');
  const words = replaceRanges(prose, findFormulas(prose), ({ start, end }) =>
    spokenFormulaOf(prose.slice(start, end)),
  );
  const { text } = markdownToPlainText(words, LONGEST, 'as-shown');
  return /[\p{L}\p{N}]/u.test(text) ? text.trim() : '';
}
