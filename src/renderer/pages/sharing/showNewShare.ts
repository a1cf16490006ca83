import type { DocumentShare } from '../../../contracts/host/library.ts';
import type { CanvasLocator, CanvasShare, DocumentLocator } from '../../../contracts/host/pages.ts';
import type { Client } from '../../client/client.ts';
import type { PageShareChange } from '../../client/library/pageCache.ts';
import type { NamedPage } from '../../client/library/pageLookups.ts';

function patchLists(client: Pick<Client, 'libraryPagesFor'>, page: NamedPage, change: PageShareChange): void {
  for (const includeDocuments of [false, true])
    client.libraryPagesFor({ includeDocuments }).commands.patchShare(page, change);
}

/** Shows a new share of a canvas wherever the window shows one. */
export function showNewCanvasShare(client: Client, locator: CanvasLocator, share: CanvasShare): void {
  client.canvasShare.handleFor(locator).patch({ share });
  const { visibility, canShareToTeam, canSharePublic, pageUrl } = share;
  patchLists(
    client,
    { kind: 'active-user-store-canvas', canvasId: locator.canvasId },
    {
      visibility: visibility === 'team-view' ? 'team' : visibility,
      canShareToTeam,
      canSharePublic,
      pageUrl,
    },
  );
}

export const showNewDocumentShare = (
  client: Client,
  locator: DocumentLocator,
  { visibility, canShareToTeam }: DocumentShare,
): void => patchLists(client, { kind: 'document', ...locator }, { visibility, canShareToTeam });
