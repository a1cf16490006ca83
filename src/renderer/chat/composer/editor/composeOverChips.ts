import { Plugin } from '@tiptap/pm/state';

/**
 * An input method can't write in the place of a selected chip: the browser would begin there, lose its place, and take
 * no more from it until the focus has left the field. So the chip goes first, as it does when a letter is typed.
 * Selected text stays: an input method may offer other characters for it.
 */
export const composeOverChips = () =>
  new Plugin({
    props: {
      handleDOMEvents: {
        compositionstart({ state, dispatch }) {
          const { from, to } = state.selection;
          let hasChip = false;
          state.doc.nodesBetween(from, to, ({ isInline, isText }) => {
            hasChip ||= isInline && !isText;
          });
          if (hasChip) dispatch(state.tr.deleteSelection());
          return false;
        },
      },
    },
  });
