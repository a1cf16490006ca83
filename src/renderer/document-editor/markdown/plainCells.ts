import { type AnyExtension, InputRule, Node } from '@tiptap/core';
import type { ResolvedPos } from '@tiptap/pm/model';

const isInCell = (place: ResolvedPos) =>
  Array.from({ length: place.depth }, (_, depth) => place.node(depth + 1)).some(({ type }) =>
    ['cell', 'header_cell'].includes(type.spec.tableRole as string),
  );

/** Markdown has no lists or headings in a table's cells, so what would begin one there stays the text that was typed. */
export function withPlainCells(extension: AnyExtension): AnyExtension {
  if (extension.type === 'extension' && extension.name === 'starterKit')
    return extension.extend({
      addExtensions() {
        return (this.parent?.() ?? []).map(withPlainCells);
      },
    });
  if (!(extension instanceof Node)) return extension;
  return extension.extend({
    addInputRules() {
      return (this.parent?.() ?? []).map(
        ({ find, handler, undoable }) =>
          new InputRule({
            find,
            undoable,
            handler: (input) => (isInCell(input.state.doc.resolve(input.range.from)) ? null : handler(input)),
          }),
      );
    },
  });
}
