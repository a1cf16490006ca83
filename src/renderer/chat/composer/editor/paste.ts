import { Fragment, type Node } from '@tiptap/pm/model';
import { Plugin } from '@tiptap/pm/state';
import type { EditorView } from '@tiptap/pm/view';
import remarkParse from 'remark-parse';
import { unified } from 'unified';
import { attemptSync } from '../../../../foundation/attemptSync.ts';
import { documentOfPrompt } from '../../../client/rich-text/promptDocument.ts';
import { isReferenceType } from '../../../client/rich-text/referenceNodes.ts';
import type { RichTextNode } from '../../../client/rich-text/richTextDoc.ts';
import { pasteMarkdownSource } from '../../../platform/clipboard/renderedMarkdown.ts';
import { withJoinedEnds } from '../../../platform/clipboard/joinedEnds.ts';
import { showRealAddresses } from '../../../platform/clipboard/pastedLinks.ts';
import { keepSuperscripts } from '../../../platform/clipboard/raisedNumbers.ts';
import { readWrittenLists } from '../../../platform/clipboard/writtenLists.ts';
import { refineSyntax } from '../../markdown/steps/refineSyntax.ts';
import { pastedFilesOf } from '../intake/pastedFiles.ts';
import { markdownBlockToNodes } from './markdownToNodes.ts';
import { separateCellsByTabs, tablesToLines } from './pastedTables.ts';
import { textRunsOf } from './textRuns.ts';

/** Parsing more would freeze the window; the plain text says the same. */
const MOST_MARKDOWN_CHARACTERS = 20_000;

/** An empty line as mail programs and word processors write it. The parser would drop the first, and double the second. */
const EMPTY_LINE =
  /<div[^<>]*>(?:<(?:span|font)[^<>]*>)*\s*<br[^<>]*>\s*(?:<\/(?:span|font)>)*<\/div>|(?<=<\/(?:p|div|[ou]l|h\d)>(?:\s*<br[^<>]*>)*)\s*<br[^<>]*>(?=\s*<\w)/gi;

/** Whether the HTML gave anything that its plain text lacks. If not, the plain text has the truer line breaks. */
function isRich(pasted: Node): boolean {
  let hasStructure = false;
  pasted.descendants(({ type: { name } }) => {
    hasStructure ||= name === 'listItem' || isReferenceType(name);
  });
  return hasStructure || textRunsOf(pasted).linkRuns.length > 0;
}

function replaceSelection({ state, dispatch }: EditorView, blocks: readonly RichTextNode[]): true {
  const slice = withJoinedEnds(Fragment.fromJSON(state.schema, blocks));
  dispatch(
    state.tr.replaceSelection(slice).setMeta('paste', true).setMeta('uiEvent', 'paste').scrollIntoView(),
  );
  return true;
}

function markdownBlocksOf(markdown: string, { state }: EditorView): RichTextNode[] {
  const holdsLists = state.schema.nodes.listItem !== undefined;
  if (!markdown || !holdsLists || markdown.length > MOST_MARKDOWN_CHARACTERS) return [];
  const tree = unified().use(remarkParse).parse(markdown);
  // `refineSyntax` refuses what is nested too deeply.
  const refined = attemptSync(() => refineSyntax(tree, markdown));
  return refined.ok ? markdownBlockToNodes(tree) : [];
}

export const pastePlugin = (onFiles: (files: File[]) => void) =>
  new Plugin({
    props: {
      transformPastedHTML: (html) =>
        tablesToLines(
          readWrittenLists(keepSuperscripts(showRealAddresses(html.replace(EMPTY_LINE, '<p></p>')))),
        ),
      transformPasted: separateCellsByTabs,
      handlePaste(view, { clipboardData }, parsed) {
        if (!clipboardData) return false;
        if (pasteMarkdownSource(view, clipboardData)) return true;
        const files = pastedFilesOf(clipboardData);
        if (files.length > 0) {
          onFiles(files);
          return true;
        }
        const html = clipboardData.getData('text/html');
        const blocks = html ? [] : markdownBlocksOf(clipboardData.getData('text/markdown'), view);
        if (blocks.length > 0) return replaceSelection(view, blocks);

        const plain = clipboardData.getData('text/plain').replace(/\r\n?/g, '\n');
        if (!plain.includes('\n') || html.includes('data-pm-slice')) return false;
        if (html && isRich(view.state.doc.copy(parsed.content))) return false;
        return replaceSelection(view, documentOfPrompt(plain).content ?? []);
      },
    },
  });
