import type { AnyExtension } from '@tiptap/core';
import { BulletList, TaskItem } from '@tiptap/extension-list';
import { TableCell, TableHeader, TableRow } from '@tiptap/extension-table';
import { Markdown } from '@tiptap/markdown';
import type { marked } from 'marked';
import { isWrittenAsAddress } from '../../foundation/model/links/webAddress.ts';
import { DocumentListItem, DocumentOrderedList, DocumentTaskList } from './markdown/listItem.ts';
import { withPlainCells } from './markdown/plainCells.ts';
import { SoftBreak } from './markdown/softBreak.ts';
import { DocumentTable } from './markdown/table.ts';
import { TightStarterKit } from './markdown/tightMarks.ts';
import { createEditorMarkdownTokenizer, footnotes } from './markdown/tokenizer.ts';

function createTokenizer(): typeof marked {
  const tokenizer = createEditorMarkdownTokenizer();
  tokenizer.use(footnotes);
  // The extension asks for the whole library, but only uses what this tokenizer has.
  return tokenizer as unknown as typeof marked;
}

/** What a document may consist of, and how that is read from markdown and written back. */
export const markdownExtensions = (
  taskItem: AnyExtension = TaskItem.configure({ nested: true }),
): AnyExtension[] => [
  withPlainCells(
    TightStarterKit.configure({
      paragraph: false,
      bulletList: false,
      orderedList: false,
      listItem: false,
      // Its sign is “++”, which also stands in names such as “C++”.
      underline: false,
      trailingNode: false,
      link: {
        openOnClick: false,
        defaultProtocol: 'https',
        shouldAutoLink: isWrittenAsAddress,
        HTMLAttributes: { target: null, rel: null },
      },
    }),
  ),
  withPlainCells(BulletList),
  withPlainCells(DocumentOrderedList),
  DocumentListItem,
  DocumentTaskList,
  withPlainCells(taskItem),
  DocumentTable.configure({ resizable: false }),
  TableRow,
  TableHeader,
  TableCell,
  SoftBreak,
  Markdown.configure({ marked: createTokenizer() }),
];
