import { Extension } from '@tiptap/core';
import { Plugin } from '@tiptap/pm/state';

/** A letter behind a link goes on with its last word; a comma doesn't belong to it. */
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
