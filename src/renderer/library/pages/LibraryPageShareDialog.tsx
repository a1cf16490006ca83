import { useMemo } from 'react';
import type { LibraryPage } from '../../../contracts/host/library.ts';
import { pageKeyOf } from '../../../contracts/host/libraryPin.ts';
import type { CanvasShare } from '../../../contracts/host/pages.ts';
import { documentLinkOf } from '../../../foundation/model/links/documentLinks.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useClient } from '../../client/useClient.tsx';
import { CanvasSharePopover } from '../../pages/sharing/CanvasShareControl.tsx';
import { DocumentShareControl } from '../../pages/sharing/DocumentShareControl.tsx';
import type { ShareAnchor } from '../../pages/sharing/SharePopover.tsx';
import { useStore } from '../../platform/stores/useStoreSelector.ts';

const canvasVisibilities = { private: 'private', team: 'team-view', public: 'public' } as const;

/** Null for a page that couldn't be read, and for one that isn't the user's to share. */
function canvasShareOf(page: Extract<LibraryPage, { kind: 'canvas' }>): CanvasShare | null {
  const { visibility, canShareToTeam, canSharePublic, pageUrl, sharedByTeammate } = page;
  if (visibility === 'unknown' || sharedByTeammate !== undefined) return null;
  return { visibility: canvasVisibilities[visibility], canShareToTeam, canSharePublic, pageUrl };
}

export const canSharePage = (page: LibraryPage): boolean =>
  page.kind === 'canvas' ? canvasShareOf(page) !== null : page.visibility !== 'unknown';

/** Shows who may see a listed page, beside its row. */
export function LibraryPageShareDialog({ page, ...place }: { page: LibraryPage } & ShareAnchor) {
  return page.kind === 'canvas' ? (
    <CanvasDialog key={pageKeyOf(page)} page={page} anchor={place} />
  ) : (
    <DocumentDialog key={pageKeyOf(page)} page={page} anchor={place} />
  );
}

function CanvasDialog(props: { page: Extract<LibraryPage, { kind: 'canvas' }>; anchor: ShareAnchor }) {
  const { page, anchor } = props;
  const { storeId, canvasId, title } = page;
  const { canvasShare } = useClient();
  const locator = useMemo(() => ({ kind: 'store', storeId, canvasId }) as const, [storeId, canvasId]);
  // A list knows less of a share than the page itself.
  const known = shownValue(useStore(canvasShare.handleFor(locator).state))?.share;
  const share = known ?? canvasShareOf(page);
  return share && <CanvasSharePopover {...{ locator, title, share, anchor }} />;
}

function DocumentDialog(props: { page: Extract<LibraryPage, { kind: 'document' }>; anchor: ShareAnchor }) {
  const { page, anchor } = props;
  const { storeId, documentId, title, visibility, canShareToTeam } = page;
  const share = useMemo(() => {
    const pageUrl = documentLinkOf({ storeId, documentId });
    return visibility === 'unknown' ? null : { visibility, canShareToTeam, canSharePublic: true, pageUrl };
  }, [storeId, documentId, visibility, canShareToTeam]);
  return share && <DocumentShareControl locator={{ storeId, documentId }} {...{ title, share, anchor }} />;
}
