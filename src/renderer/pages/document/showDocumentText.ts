import type { DocumentLocator } from '../../../contracts/host/pages.ts';
import { type Cell, createCell } from '../../../foundation/resources/cell.ts';
import type { Client } from '../../client/client.ts';
import type { DocumentNews, DocumentText } from '../../client/library/documentText.ts';
import type { DocumentEditor } from '../../document-editor/documentEditor.ts';
import type { DocumentMedia } from '../../document-editor/markdown/image.ts';

export interface ShownDocumentDeps {
  client: Pick<Client, 'documentAssets'>;
  text: DocumentText;
  locator: DocumentLocator;
  groupChatId: string | undefined;
  openEditor(options: {
    source: string;
    media: Cell<DocumentMedia>;
    onLoaded(): void;
    onEdit(): void;
  }): DocumentEditor;
  onNews(news: DocumentNews | null): void;
}

export type ShownDocument = ReturnType<typeof showDocumentText>;

/** Opens an editor for the text, with its pictures. */
export function showDocumentText({ client, text, locator, groupChatId, ...deps }: ShownDocumentDeps) {
  const media = createCell<DocumentMedia>({ status: 'loading', urls: new Map() }, { name: 'document-media' });
  const readPictures = async () => {
    const names = editor.pictures().filter((name) => !media.get().urls.has(name));
    if (names.length === 0) return media.update(({ urls }) => ({ status: 'ready', urls }));
    try {
      const urls = await client.documentAssets.urlsFor(locator, names, groupChatId);
      media.update((known) => ({ status: 'ready', urls: new Map([...known.urls, ...urls]) }));
    } catch {
      // The text is there all the same, and the pictures come with the next read.
      media.update((known) => ({ ...known, status: 'failed' }));
    }
  };
  const source = text.source();
  let attached: ReturnType<DocumentText['attach']> | null = null;
  const editor = deps.openEditor({
    source,
    media,
    onLoaded() {
      const show: DocumentEditor['show'] = (change) => {
        const shown = editor.show(change);
        void readPictures();
        return shown;
      };
      attached = text.attach({ editor: { read: editor.read, show }, common: source, onNews: deps.onNews });
      void readPictures();
    },
    onEdit() {
      attached?.noteEdit();
      void readPictures();
    },
  });
  return {
    editor,
    close(): void {
      attached?.detach();
      editor.destroy();
    },
  };
}
