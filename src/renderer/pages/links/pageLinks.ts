import type { PageLinks } from '../../chat/links/pageLinks.tsx';
import type { Client } from '../../client/client.ts';
import { lazyModule } from '../../platform/lazyModule.tsx';
import { createCanvasLinks } from './canvasLinks.ts';

const canvasViewer = lazyModule(() => import('../canvas/CanvasViewer.tsx'));

/** Lets links in messages open the user's pages inside the app. */
export function createPageLinks(client: Client): PageLinks {
  const canvases = createCanvasLinks(client);
  return {
    // LATER(documents): a link to one is found here too.
    pageOf: canvases.pageOf,
    canvasOf: canvases.canvasOf,
    CanvasViewer: canvasViewer.component((module) => module.CanvasViewer),
    DocumentViewer: () => null,
  };
}
