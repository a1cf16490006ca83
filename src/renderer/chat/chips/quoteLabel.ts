import { markdownToPlainText } from '../../../foundation/plain-text/plainText.ts';
import { shortenLabel } from './shortenLabel.ts';

const MOST_MARKDOWN = 2000;

/** A quote holds markdown, as its Bot reads it. People see the words alone. */
export const quoteLabel = (quote: string, mostCharacters?: number): string =>
  shortenLabel(markdownToPlainText(quote, MOST_MARKDOWN).text || quote, mostCharacters);
