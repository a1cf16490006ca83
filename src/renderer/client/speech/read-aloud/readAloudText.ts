import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { findCodeFences, replaceRanges } from '../../../../foundation/plain-text/codeRanges.ts';
import { markdownToPlainText } from '../../../../foundation/plain-text/plainText.ts';

/** Far more than is read aloud: the transcript shows the rest. */
const LONGEST = 100_000;

const markdownOf = (entry: TranscriptEntry): string => {
  if (entry.kind === 'message') return entry.role === 'user' || entry.isStreaming ? '' : entry.content;
  if (entry.kind !== 'send-message' || entry.streaming || entry.message.type !== 'text') return '';
  return typeof entry.message.content === 'string' ? entry.message.content : '';
};

/** The words of a finished answer: without code, and of links only what they are called. Empty if it isn't one. */
export const readAloudTextOf = (entry: TranscriptEntry): string => spokenFormOf(markdownOf(entry));

export function spokenFormOf(markdown: string): string {
  const prose = replaceRanges(markdown, findCodeFences(markdown), () => '');
  const { text } = markdownToPlainText(prose, LONGEST, 'as-shown');
  return /[\p{L}\p{N}]/u.test(text) ? text.trim() : '';
}
