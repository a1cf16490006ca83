import type { SendMessageEntry } from '../../../../card-formats/transcriptEntry.ts';
import { widgetOf } from '../../../client/entries/widgetState.ts';

/** What is left of a question whose answer stands below it, for the row and for its estimate. */
export function questionTextOf(entry: SendMessageEntry): string {
  const { prompt = '', helpText } = widgetOf(entry) ?? {};
  return helpText ? `${prompt}\n\n${helpText}` : prompt;
}
