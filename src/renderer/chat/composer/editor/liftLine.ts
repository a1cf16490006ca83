import { type EditorState, TextSelection, type Transaction } from '@tiptap/pm/state';
import { liftTarget } from '@tiptap/pm/transform';

/** The line of a text block that holds the position, between the line breaks around it. */
export function lineAround(state: EditorState, position: number): { start: number; end: number } {
  const $position = state.doc.resolve(position);
  const line = { start: $position.start(), end: $position.end() };
  $position.parent.forEach(({ type }, offset) => {
    const at = $position.start() + offset;
    if (type.name !== 'hardBreak') return;
    if (at < position) line.start = at + 1;
    else line.end = Math.min(line.end, at);
  });
  return line;
}

/** Takes one line out of its list, and leaves the other lines of its block there. */
export function liftLine(
  state: EditorState,
  position: number,
  dispatch?: (tr: Transaction) => void,
): boolean {
  const $position = state.doc.resolve(position);
  const { start, end } = lineAround(state, position);
  const { tr } = state;
  if (end < $position.end()) tr.delete(end, end + 1).split(end);
  const followsBreak = start > $position.start();
  if (followsBreak) tr.delete(start - 1, start).split(start - 1);
  // A split is one position longer than the break that it replaced.
  const lineStart = followsBreak ? start + 1 : start;

  const range = tr.doc.resolve(lineStart).blockRange();
  const target = range && liftTarget(range);
  if (!range || target === null) return false;
  const stepsBefore = tr.steps.length;
  tr.lift(range, target);
  tr.setSelection(TextSelection.create(tr.doc, tr.mapping.slice(stepsBefore).map(lineStart)));
  dispatch?.(tr.scrollIntoView());
  return true;
}
