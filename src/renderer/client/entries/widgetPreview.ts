import { answerPartsOf } from './widgetState.ts';

/** An action is the value that an option sends. */
export type WidgetPreview =
  | { kind: 'widget_prompt' }
  | { kind: 'widget_answered'; answer: string; answerAction?: string }
  | { kind: 'widget_options'; options: readonly string[]; optionActions?: readonly string[] };

/** Whether an answer can belong to the question of a preview. Every part of it must be among the options. */
// LATER(quick-answers): matches an answer to the question that a row of the roster previews.
export function widgetPreviewMatches(preview: WidgetPreview, value: string): boolean {
  if (preview.kind === 'widget_prompt') return true;
  const candidates = answerPartsOf(value);
  if (preview.kind === 'widget_answered')
    return candidates.some((candidate) => candidate === preview.answerAction || candidate === preview.answer);
  const { options, optionActions } = preview;
  if (optionActions?.length !== options.length) return false;
  const known = new Set([...options, ...optionActions]);
  return candidates.length > 0 && candidates.every((candidate) => known.has(candidate));
}
