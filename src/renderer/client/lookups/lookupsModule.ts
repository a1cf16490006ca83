import { withServiceTime } from '../../platform/timing/serviceClock.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { createDocumentCopies } from '../library/documentCopies.ts';
import { createDocumentTexts } from '../library/documentTexts.ts';
import { combineLifecycles } from '../lifecycle.ts';
import type { RootPorts } from '../rootPorts.ts';
import type { RosterMembers } from '../roster/rosterModule.ts';
import { createAirlineCheckoutLinks } from './airlineCheckoutLinks.ts';
import { createCanvasShareStore } from '../library/canvasShare.ts';
import { createDocumentAssets } from '../library/documentAssets.ts';
import { createLibraryDocs, createLibraryTeamPages } from '../library/libraryLists.ts';
import { createLinkMetadataStore } from './linkMetadata.ts';
import { createOpenedFile } from './openedFile.ts';
import { createPagePresses } from '../library/pagePresses.ts';
import { createPageNews } from '../library/pageNews.ts';
import { createPendingFaviconLoads } from './pendingFaviconLoads.ts';
import { createPlaceDetailsStore } from './placeDetails.ts';
import { createPlacesAreaSearchStore } from './placesAreaSearch.ts';
import { createShoppingProductLookupStore, createSimilarProductsStore } from './productLookups.ts';
import { createPullRequestStatusStore } from './pullRequestStatus.ts';
import { createPullRequestStatusCache } from './pullRequestStatusCache.ts';
import { createShoppingTryOnStore } from './shoppingTryOn.ts';
import { createTranscriptSearch } from './transcriptSearch.ts';

/** What chats, cards, pages and the library look up as they are shown. Nothing is read before a view asks. */
export function createLookupsModule(deps: ModuleDeps & Pick<RosterMembers, 'runningSince'>) {
  const { source, desktop, clock } = deps;
  const pageTitles = createPageNews();
  const documentCopies = createDocumentCopies(deps);
  const stellunPrStatuses = createPullRequestStatusCache(deps);
  const members = {
    linkMetadata: createLinkMetadataStore(deps),
    placeDetails: createPlaceDetailsStore(deps),
    placesAreaSearch: createPlacesAreaSearchStore(deps),
    pendingFaviconLoads: createPendingFaviconLoads(deps),
    messageSearch: createTranscriptSearch('messageSearch', source.searchAgents, clock),
    openedFile: createOpenedFile(),
    mediaSearch: createTranscriptSearch('mediaSearch', source.searchMedia, clock),
    similarProducts: createSimilarProductsStore(deps),
    shoppingProductLookup: createShoppingProductLookupStore(deps),
    shoppingTryOn: createShoppingTryOnStore(deps),
    airlineCheckoutLinks: createAirlineCheckoutLinks({ source, clock: withServiceTime(clock) }),
    stellunPrStatus: createPullRequestStatusStore(deps, stellunPrStatuses),
    pageTitles,
    pagePresses: createPagePresses(deps),
    canvasShare: createCanvasShareStore(deps, pageTitles),
    documentAssets: createDocumentAssets({ desktop, clock: withServiceTime(clock) }),
    documentCopies,
    documentTexts: createDocumentTexts({ ...deps, documentCopies }),
    libraryDocs: createLibraryDocs(deps),
    libraryTeamPages: createLibraryTeamPages(deps),
  };
  const sourceEvents: RootPorts['sourceEvents'] = {
    'page-title-changed': pageTitles.ingest,
    'library-docs-changed': ({ agentId }) => members.libraryDocs.noteWritten(agentId),
  };
  return {
    members,
    ports: {
      stellunPrStatuses,
      sourceEvents,
      noteServerGap: () => pageTitles.noteGap(withServiceTime(clock).now()),
      // A pop-out may have closed, and left text that isn't saved.
      noteEveryFocus: members.documentTexts.lookAgain,
      storeLastWrites: members.documentTexts.storeLastWrites,
      noteTeamChanged: ({ kept }: { kept: boolean }) => kept || members.libraryTeamPages.noteTeamChanged(),
    },
    lifecycle: combineLifecycles(
      stellunPrStatuses,
      ...Object.values(members),
      // The host dates new titles by this computer's clock, the backend by its own.
      desktop.subscribe({
        'page-title-changed': (change) =>
          pageTitles.ingest({ ...change, atMs: withServiceTime(clock).now() }),
      }),
      pageTitles.subscribeGaps(members.documentTexts.noteGap),
      pageTitles.subscribeWrites((page) => {
        if (page.kind !== 'document') return;
        const { storeId, documentId } = page;
        members.documentTexts.noteWritten({ storeId, documentId });
      }),
    ),
  };
}
