import type { SendMessageEntry } from '../../../../card-formats/transcriptEntry.ts';
import { type WidgetOption, widgetOf } from '../../../client/entries/widgetState.ts';

// What a question's row shows, for the row and for its estimate.

/** As questionRow.css and the kit's button have them. */
export const questionMeasures = {
  aboveButtonsPx: 12,
  buttonPx: 28,
  buttonInlinePaddingPx: 22,
  buttonGapPx: 8,
} as const;

export function questionTextOf(entry: SendMessageEntry): string {
  const { prompt = '', helpText } = widgetOf(entry) ?? {};
  return helpText ? `${prompt}\n\n${helpText}` : prompt;
}

export function offeredAnswersOf(entry: SendMessageEntry): readonly WidgetOption[] {
  const isOpen = entry.respondedValue == null && !entry.widgetDismissed && !entry.widgetSkipped;
  return (isOpen && widgetOf(entry)?.options) || [];
}
