import type { PageLinks } from '../../chat/links/pageLinks.tsx';
import type { Client } from '../../client/client.ts';
import { lazyModule } from '../../platform/lazyModule.tsx';
import { createCanvasLinks } from './canvasLinks.ts';
import { createDocumentLinks } from './documentLinks.ts';

const canvasViewer = lazyModule(() => import('../canvas/CanvasViewer.tsx'));
const documentViewer = lazyModule(() => import('../document/DocumentViewer.tsx'));

/** Lets links in messages open the user's pages inside the app. */
export function createPageLinks(client: Client): PageLinks {
  const canvases = createCanvasLinks(client);
  const documentOf = createDocumentLinks(client);
  return {
    pageOf: (href) => documentOf(href) ?? canvases.pageOf(href),
    canvasOf: canvases.canvasOf,
    CanvasViewer: canvasViewer.component((module) => module.CanvasViewer),
    DocumentViewer: documentViewer.component((module) => module.DocumentViewer),
  };
}
