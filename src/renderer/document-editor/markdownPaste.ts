import { Extension, type JSONContent } from '@tiptap/core';
import { Fragment, type ResolvedPos, type Schema, Slice } from '@tiptap/pm/model';
import { Plugin } from '@tiptap/pm/state';
import type { EditorView } from '@tiptap/pm/view';
import { addressWrittenAs } from '../../foundation/model/links/webAddress.ts';
import { withLineFeeds } from '../../foundation/text-changes/lineEnds.ts';
import { pasteMarkdownSource } from '../platform/clipboard/renderedMarkdown.ts';
import { showRealAddresses } from '../platform/clipboard/pastedLinks.ts';
import { keepSuperscripts } from '../platform/clipboard/raisedNumbers.ts';
import { readWrittenLists } from '../platform/clipboard/writtenLists.ts';
import { markdownContextOf, parseMarkdownSegment } from './markdown/parseSegment.ts';

/** A heading, a list item, a fence or the rule of a table. In any other text, each line is meant as it stands. */
const HAS_BLOCKS = /^ {0,3}(?:#{2,6} |[-*+] |\d{1,9}[.)] |```|~~~|\|?[ \t]*:?-{3,}:?[ \t]*\|)/m;
/** A title and a quotation only count where no such line has others right below it. */
const HAS_TITLE_OR_QUOTATION = /^ {0,3}[#>] /m;
/** Those are the comments of a script, or quoted lines with their answers. */
const HAS_COMMENTS_OR_ANSWERS = /^ {0,3}(?:#.*\n|>.*\n(?!>)).*\S/m;

const isMarkdown = (text: string): boolean =>
  HAS_BLOCKS.test(text) || (HAS_TITLE_OR_QUOTATION.test(text) && !HAS_COMMENTS_OR_ANSWERS.test(text));

/** To read more would hold up the page. */
const MOST_CHARACTERS = 100_000;

/** Within code, data and cells, markdown is a text like any other. */
const isWithinPlainText = ($at: ResolvedPos): boolean =>
  Array.from({ length: $at.depth }, (_, above) => $at.node($at.depth - above).type.spec).some(
    ({ code, isolating }) => code || isolating,
  );

const withLines = ({ content, ...node }: JSONContent): JSONContent => ({
  ...node,
  ...(node.type === 'softBreak' && { type: 'hardBreak' }),
  ...(content && { content: content.map(withLines) }),
});

/** A word processor names its pictures by their places on this computer, where nobody else can see them. */
function withoutOwnFiles(html: string): string {
  if (!html.includes('file:')) return html;
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  const pictures = body.querySelectorAll('img[src^="file:" i]');
  for (const picture of pictures) picture.remove();
  return pictures.length > 0 ? body.innerHTML : html;
}

/** The editor's library would keep the old address as the text, and link it to the new one. */
export function pasteOverAddress(
  { state, dispatch }: EditorView,
  { clipboardData }: ClipboardEvent,
): boolean {
  const { from, to } = state.selection;
  const text = clipboardData?.getData('text/plain').trim() ?? '';
  if ([text, state.doc.textBetween(from, to)].some((one) => addressWrittenAs(one) === null)) return false;
  dispatch(state.tr.insertText(text).scrollIntoView());
  return true;
}

/** What is copied of a document may end within a table, or be some of its rows. It is pasted as a table all the same. */
function withWholeTables(slice: Slice, { nodes: { table, tableRow } }: Schema): Slice {
  const { content, openStart, openEnd } = slice;
  const { firstChild, lastChild, childCount } = content;
  if (firstChild?.type === tableRow) return new Slice(Fragment.from(table!.create(null, content)), 0, 0);
  // Words out of a cell come with the table around them, and stay words.
  if (childCount === 1 && openStart > 1) return slice;
  return new Slice(
    content,
    firstChild?.type === table ? 0 : openStart,
    lastChild?.type === table ? 0 : openEnd,
  );
}

/** Whether it ends with a closed block, such as a table or a rule. */
const endsClosed = ({ content, openEnd }: Slice) => openEnd === 0 && content.lastChild?.isInline === false;

/**
 * Whoever goes on writing after a table means neither its last cell nor the heading below it. After what `uiEvent` calls a
 * paste, the library reads the signs in it as markdown.
 */
function pasteWithLineBelow(
  { state, dispatch }: EditorView,
  { content, openStart }: Slice,
  uiEvent?: 'paste',
): true {
  const line = state.schema.nodes.paragraph!.create();
  const pasted = new Slice(content.addToEnd(line), openStart, 1);
  dispatch(state.tr.replaceSelection(pasted).scrollIntoView().setMeta('uiEvent', uiEvent));
  return true;
}

/** What is copied from a Bot's message is plain markdown, and is pasted as the message shows it. */
export const MarkdownPaste = Extension.create({
  name: 'markdownPaste',
  addProseMirrorPlugins() {
    const { editor } = this;
    const blocksOf = (text: string) =>
      parseMarkdownSegment(editor, text, markdownContextOf(text)).flatMap(({ nodes }) =>
        nodes.map(withLines),
      );
    return [
      new Plugin({
        props: {
          transformPastedHTML: (html) =>
            withoutOwnFiles(readWrittenLists(keepSuperscripts(showRealAddresses(html)))),
          handlePaste(view, { clipboardData }, slice) {
            if (pasteMarkdownSource(view, clipboardData)) return true;
            const { state, dispatch } = view;
            const text = withLineFeeds(clipboardData?.getData('text/plain') ?? '').trim();
            if (isWithinPlainText(state.selection.$from)) return false;
            if (clipboardData?.getData('text/html')) {
              const whole = withWholeTables(slice, state.schema);
              return endsClosed(whole) && pasteWithLineBelow(view, whole, 'paste');
            }
            const isRead = text.includes('\n') && text.length < MOST_CHARACTERS && isMarkdown(text);
            const blocks = isRead ? blocksOf(text) : [];
            if (blocks.length === 0) return false;
            const content = Fragment.fromJSON(state.schema, blocks);
            const read = Slice.maxOpen(content, false);
            if (endsClosed(read)) return pasteWithLineBelow(view, read);
            dispatch(state.tr.replaceSelection(read).scrollIntoView());
            return true;
          },
        },
      }),
    ];
  },
});
