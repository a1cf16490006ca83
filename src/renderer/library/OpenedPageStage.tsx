import { use, useEffect, useEffectEvent } from 'react';
import { PageLinksContext } from '../chat/links/pageLinks.tsx';
import { useCardStage } from '../chat/stage/useCardStage.tsx';
import type { OpenPage } from '../client/library/pageOverlay.ts';
import type { LibraryPage } from '../../contracts/host/library.ts';
import { findOverlayLayer } from '../platform/overlays/overlayLayer.tsx';
import { shellCovers } from '../platform/overlays/shellCovers.ts';

/** A page over whatever is open. */
export function OpenedPageStage({ open, onClose }: { open: OpenPage; onClose(): void }) {
  const stage = useCardStage<LibraryPage>();
  const present = useEffectEvent(() => {
    const hasDialog = shellCovers.covered().size > 0;
    stage.open(open.page, open.returnFocusTo ?? (hasDialog ? findOverlayLayer() : document.body));
  });
  useEffect(() => present(), [open]);
  return stage.portal((page) => <PageViewer page={page} onClose={onClose} />);
}

function PageViewer({ page, onClose }: { page: LibraryPage; onClose(): void }) {
  const pages = use(PageLinksContext);
  if (!pages) return null;
  const { storeId, title } = page;
  const shared = { title, groupChatId: undefined, surface: 'library', onClose } as const;
  return page.kind === 'canvas' ? (
    <pages.CanvasViewer {...shared} key={page.canvasId} locator={{ storeId, id: page.canvasId }} />
  ) : (
    <pages.DocumentViewer {...shared} key={page.documentId} locator={{ storeId, id: page.documentId }} />
  );
}
