import type { SendMessageEntry } from '../../../../card-formats/transcriptEntry.ts';
import { widgetOf } from '../../../client/entries/widgetState.ts';

/** What is left of a question once its answer stands below it. The row and its height estimate share this. */
export function questionTextOf(entry: SendMessageEntry): string {
  const { prompt = '', helpText } = widgetOf(entry) ?? {};
  return helpText ? `${prompt}\n\n${helpText}` : prompt;
}
