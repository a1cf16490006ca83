import { type Fragment, type Node, Slice } from '@tiptap/pm/model';
import { AllSelection, Plugin } from '@tiptap/pm/state';

/** When pasted, the first and the last paragraph join the text around the caret. Titles, code and charts stay whole. */
export function withJoinedEnds(content: Fragment): Slice {
  const depthOf = (edge: Node | null) => (edge?.type.name === 'paragraph' ? 1 : 0);
  return new Slice(content, depthOf(content.firstChild), depthOf(content.lastChild));
}

/** “Select all” copies whole paragraphs, which would stay separate when they are pasted into a line. */
export const copyAllAsText = () =>
  new Plugin({
    props: {
      transformCopied: (copied, { state }) =>
        state.selection instanceof AllSelection ? withJoinedEnds(copied.content) : copied,
    },
  });
