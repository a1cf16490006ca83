import { type Fragment, type Node, Slice } from '@tiptap/pm/model';
import { AllSelection, Plugin } from '@tiptap/pm/state';

/** The text of the first and the last paragraph joins that around the caret. Titles, code and charts stay whole. */
export function withJoinedEnds(content: Fragment): Slice {
  const depthOf = (edge: Node | null) => (edge?.type.name === 'paragraph' ? 1 : 0);
  return new Slice(content, depthOf(content.firstChild), depthOf(content.lastChild));
}

/** “Select all” takes whole paragraphs, which would stand by themselves wherever they are pasted into a line. */
export const copyAllAsText = () =>
  new Plugin({
    props: {
      transformCopied: (copied, { state }) =>
        state.selection instanceof AllSelection ? withJoinedEnds(copied.content) : copied,
    },
  });
