import type { CanvasLocator } from '../../../contracts/host/pages.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import type { CanvasShareStore } from './canvasShare.ts';
import type { PageNews } from './pageNews.ts';
import type { RootPorts } from '../rootPorts.ts';
import { createExcerptReader } from './excerpts.ts';
import { createPageCache, type PageShareChange } from './pageCache.ts';
import { createPageIndex } from './pageIndex.ts';
import type { NamedPage } from './pageLookups.ts';
import { createPageComments, type PageComments } from './pageComments.ts';
import { createPageOverlay } from './pageOverlay.ts';
import { createPageStage } from './pageStage.ts';

type LibraryDeps = ModuleDeps & {
  pageTitles: PageNews;
  canvasShare: Pick<CanvasShareStore, 'noteDeleted'>;
};

/** Both ways to the user's pages: by what refers to them, and as a list. A change of one shows in both. */
function createLibraryPages(deps: LibraryDeps, includeDocuments: boolean) {
  const cache = createPageCache({ ...deps, includeDocuments });
  const index = createPageIndex({ ...deps, includeDocuments });
  const { pageTitles } = deps;
  const patchShare = (page: NamedPage, change: PageShareChange) => {
    cache.patchShare(page, change);
    index.patchShare(page, change);
  };
  return {
    cache,
    index,
    commands: {
      retain: cache.retain,
      follow: cache.follow,
      patchShare,
      removeCanvas(canvas: { canvasId: string }) {
        cache.removeCanvas(canvas);
        index.removeCanvas(canvas);
      },
    },
    lifecycle: combineLifecycles(
      cache,
      index,
      pageTitles.subscribeChanges((page, title) => {
        cache.setTitle(page, title);
        index.setTitle(page, title);
      }),
      pageTitles.subscribeWrites((page) => {
        cache.noteWritten(page);
        index.noteWritten();
      }),
      pageTitles.subscribeGaps(index.noteWritten),
    ),
  };
}

export type LibraryPages = ReturnType<typeof createLibraryPages>;

/** The pages that Bots have made for the user, as lists and previews show them. */
export function createLibraryModule(deps: LibraryDeps) {
  const { desktop, clock, session } = deps;
  const canvases = createLibraryPages(deps, false);
  const canvasesAndDocuments = createLibraryPages(deps, true);
  const pageOverlay = createPageOverlay();
  const pageStage = createPageStage();
  const pageComments = createPageComments(deps.registry);
  const libraryExcerpts = createExcerptReader({
    clock,
    getDocument: desktop.getDocument,
    readText: (file, options) =>
      desktop.readAttachmentText({ ...file, viewSlot: session.accountSlot.get() }, options),
  });
  /** Takes the canvas out of every list and view, wherever it was deleted. */
  const noteCanvasDeleted = (canvas: CanvasLocator) => {
    const { canvasId } = canvas;
    deps.canvasShare.noteDeleted(canvas);
    pageComments.change((comments) => comments.filter((comment) => comment.canvasId !== canvasId));
    for (const pages of [canvases, canvasesAndDocuments]) pages.commands.removeCanvas({ canvasId });
    pageOverlay.closeWhere(({ page }) => page.kind === 'canvas' && page.canvasId === canvasId);
    pageStage.closeWhere(({ target }) => target.kind === 'canvas' && target.id === canvasId);
  };
  const ports: RootPorts = {
    storeLastWrites: pageComments.storeLastWrites,
    noteTeamChanged({ kept }) {
      if (kept) return;
      // Each team has stores of its own.
      for (const pages of [canvases, canvasesAndDocuments]) {
        pages.lifecycle.reset();
        pages.lifecycle.connect?.();
      }
      pageOverlay.close();
      pageStage.close();
    },
  };
  return {
    members: {
      libraryPagesFor: ({ includeDocuments }: { includeDocuments: boolean }): LibraryPages =>
        includeDocuments ? canvasesAndDocuments : canvases,
      pageOverlay,
      pageStage,
      pageComments: pageComments as PageComments,
      libraryExcerpts,
      noteCanvasDeleted,
    },
    ports,
    lifecycle: combineLifecycles(
      canvases.lifecycle,
      canvasesAndDocuments.lifecycle,
      pageOverlay,
      pageStage,
      pageComments,
      libraryExcerpts,
      desktop.subscribe({ 'canvas-deleted': noteCanvasDeleted }),
    ),
  };
}
