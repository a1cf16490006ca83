import { type AnyExtension, Editor } from '@tiptap/core';
import type { CellView } from '../../foundation/resources/cell.ts';
import { restoreLineEnds, withLineFeeds } from '../../foundation/text-changes/lineEnds.ts';
import { correctLinks } from '../platform/behaviours/correctLinks.ts';
import { selectBeyondText } from '../platform/behaviours/selectBeyondText.ts';
import { copyAllAsText } from '../platform/clipboard/joinedEnds.ts';
import { copiedText } from './copiedText.ts';
import { dataFence } from './drawn-blocks/dataFence.tsx';
import type { DocumentContext } from './documentContext.ts';
import { DocumentEnds } from './documentEnds.ts';
import { markdownExtensions } from './documentExtensions.ts';
import { RichTextSearchExtension, searchScrollPlugin } from './find.ts';
import { HeadingAnchors } from './headingAnchors.ts';
import { citationLink, type CitationLinkOptions } from './links/citationLink.tsx';
import { LinkEnd } from './links/linkEnd.ts';
import { createBlockWriter } from './markdown/blockWriter.ts';
import { createMediaImageExtensions, type DocumentMedia, ownPicturesOf } from './markdown/image.ts';
import { loadMarkdownInSlices } from './markdown/loadInSlices.ts';
import { markdownContextOf } from './markdown/parseSegment.ts';
import { showVersion } from './markdown/showVersion.ts';
import { createSourceBlocks } from './markdown/sourceBlocks.ts';
import { MarkdownPaste, pasteOverAddress } from './markdownPaste.ts';
import type { NodePortals } from './nodePortals.tsx';
import { RedoKey } from './redoKey.ts';
import { documentRhythm } from './rhythm.ts';
import { documentTaskItem } from './taskItem.tsx';

export interface DocumentEditorOptions {
  element: HTMLElement;
  source: string;
  label: string;
  portals: NodePortals;
  context: CellView<DocumentContext>;
  media: CellView<DocumentMedia>;
  links: Omit<CitationLinkOptions, 'portals'>;
  scroller: { readonly current: HTMLElement | null };
  /** `document`: the text alone, which takes the room that it is given. */
  surface?: 'document' | 'page';
  /** False where it is only looked at, as in a preview. */
  isInteractive?: boolean;
  /** More of what acts on the text, such as a toolbar. */
  extensions?: readonly AnyExtension[];
  onLoaded(): void;
  /** The text can't be shown. */
  onFailed(error: unknown): void;
  onEdit(): void;
}

export interface DocumentEditor {
  editor: Editor;
  /** Null until the text has been read. */
  read(): string | null;
  /**
   * Shows another version in place of this one. Null while that isn't possible, such as while a letter is being
   * composed.
   */
  show(change: (current: string) => string): string | null;
  pictures(): string[];
  destroy(): void;
}

/** An editor lives as long as one document is open. What nobody changes in it is written back as it came. */
export function openDocumentEditor(options: DocumentEditorOptions): DocumentEditor {
  const { portals, context, links, surface = 'page', isInteractive = true } = options;
  const blocks = createSourceBlocks();
  /** The version that was shown last. The editor itself only knows line feeds. */
  let shown = options.source;
  let markdown = markdownContextOf(withLineFeeds(shown));
  let isLoaded = false;

  const editor = new Editor({
    element: { mount: options.element },
    injectCSS: false,
    // Loading would replace whatever was typed before.
    editable: false,
    editorProps: {
      attributes: {
        class: 'tamb-document',
        role: 'textbox',
        'aria-multiline': 'true',
        'aria-label': options.label,
        'data-surface': surface,
        ...(!isInteractive && { 'data-still': '' }),
      },
      handleScrollToSelection: () => false,
      clipboardTextSerializer: copiedText,
      handlePaste: pasteOverAddress,
    },
    extensions: [
      ...markdownExtensions(documentTaskItem({ portals, context }).configure({ nested: true })),
      ...createMediaImageExtensions(options.media),
      ...dataFence({ portals, context, media: options.media }).extensions,
      HeadingAnchors,
      DocumentEnds,
      RedoKey,
      MarkdownPaste,
      ...citationLink({ ...links, portals }).extensions,
      LinkEnd,
      documentRhythm,
      RichTextSearchExtension,
      ...(options.extensions ?? []),
    ],
    onUpdate: () => isLoaded && options.onEdit(),
  });
  editor.registerPlugin(searchScrollPlugin(options.scroller));
  editor.registerPlugin(selectBeyondText());
  editor.registerPlugin(correctLinks({ canBeNamed: true }));
  editor.registerPlugin(copyAllAsText());

  const applyContext = () => {
    const isEditable = isLoaded && isInteractive && context.get().editable;
    if (!editor.isDestroyed && editor.isEditable !== isEditable) editor.setEditable(isEditable, false);
  };
  const stopFollowing = context.subscribe(applyContext);

  let failure: unknown = null;
  const load = loadMarkdownInSlices(
    editor,
    withLineFeeds(shown),
    (read) => {
      if (failure !== null) return options.onFailed(failure);
      blocks.note(read);
      isLoaded = true;
      applyContext();
      options.onLoaded();
    },
    {
      runGuarded(run) {
        try {
          run();
        } catch (error) {
          failure = error;
        }
      },
    },
  );

  const read = () =>
    isLoaded
      ? restoreLineEnds(blocks.write(editor.state.doc, createBlockWriter(editor, markdown)), shown)
      : null;
  const show: DocumentEditor['show'] = (change) => {
    const current = editor.view.composing ? null : read();
    if (current === null) return null;
    const next = change(current);
    if (next !== current) {
      const source = withLineFeeds(next);
      markdown = markdownContextOf(source);
      blocks.note(showVersion(editor, source));
      shown = next;
    }
    return next;
  };
  return {
    editor,
    read,
    show,
    pictures: () => ownPicturesOf(editor.state.doc),
    destroy() {
      stopFollowing();
      load.cancel();
      editor.destroy();
    },
  };
}
