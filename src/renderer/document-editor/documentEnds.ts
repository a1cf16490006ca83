import { type Editor, Extension } from '@tiptap/core';
import { Selection, TextSelection } from '@tiptap/pm/state';

/** The browser looks for the ends among the blocks that it has laid out, and stops short of those out of view. */
const goTo =
  (end: 'start' | 'end', { selects }: { selects: boolean }) =>
  ({ editor: { state, view } }: { editor: Editor }) => {
    const { doc, selection, tr } = state;
    const target = end === 'start' ? Selection.atStart(doc) : Selection.atEnd(doc);
    const next = selects ? TextSelection.between(selection.$anchor, target.$head) : target;
    view.dispatch(tr.setSelection(next).scrollIntoView());
    return true;
  };

export const DocumentEnds = Extension.create({
  name: 'documentEnds',
  addKeyboardShortcuts: () => ({
    'Ctrl-Home': goTo('start', { selects: false }),
    'Ctrl-End': goTo('end', { selects: false }),
    'Shift-Ctrl-Home': goTo('start', { selects: true }),
    'Shift-Ctrl-End': goTo('end', { selects: true }),
    // The same on a Mac.
    'Meta-ArrowUp': goTo('start', { selects: false }),
    'Meta-ArrowDown': goTo('end', { selects: false }),
    'Shift-Meta-ArrowUp': goTo('start', { selects: true }),
    'Shift-Meta-ArrowDown': goTo('end', { selects: true }),
  }),
});
