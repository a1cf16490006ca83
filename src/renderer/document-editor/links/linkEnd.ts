import { Extension } from '@tiptap/core';
import { Plugin } from '@tiptap/pm/state';

/** A letter that is typed right after a link belongs to its last word; a comma doesn't. */
export const LinkEnd = Extension.create({
  name: 'linkEnd',
  addProseMirrorPlugins: () => [
    new Plugin({
      props: {
        handleTextInput(view, from, to, text) {
          const { doc, schema, tr } = view.state;
          const { nodeBefore, nodeAfter } = doc.resolve(from);
          const link = schema.marks.link?.isInSet(nodeBefore?.marks ?? []);
          const isEnd = link && from === to && !link.isInSet(nodeAfter?.marks ?? []);
          if (isEnd && !/^[\p{L}\p{N}]/u.test(text)) view.dispatch(tr.removeStoredMark(link));
          return false;
        },
      },
    }),
  ],
});
