import type { EntryPreview } from './entryPreview.ts';

type WidgetPreview = Extract<EntryPreview, { kind: `widget_${string}` }>;

/** One answer per line, which is how a question with several answers is answered. */
const candidatesOf = (value: unknown): string[] =>
  [value]
    .flat()
    .flatMap((part) => (typeof part === 'string' ? part.split('\n') : []))
    .map((line) => line.trim())
    .filter((line) => line !== '');

/**
 * Whether the question in a conversation's preview may have been answered with `value`. An action is what choosing an
 * option sends; its label may be worded otherwise.
 */
export function widgetPreviewMatches(preview: WidgetPreview, value: unknown): boolean {
  if (preview.kind === 'widget_prompt') return true;
  const candidates = candidatesOf(value);
  const isMet = (action: string | undefined, label: string) =>
    candidates.some((candidate) => candidate === action || candidate === label.trim());
  if (preview.kind === 'widget_answered') return isMet(preview.answerAction, preview.answer);
  const { options, optionActions } = preview;
  return (
    optionActions?.length === options.length &&
    options.some((option, index) => isMet(optionActions[index], option))
  );
}
