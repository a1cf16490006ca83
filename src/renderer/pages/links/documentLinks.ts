import { parseDocumentLink } from '../../../foundation/model/links/documentLinks.ts';
import type { CellView } from '../../../foundation/resources/cell.ts';
import { createRecentlyUsed } from '../../../foundation/recentlyUsed.ts';
import type { PageLink } from '../../chat/links/pageLinks.tsx';
import type { Client } from '../../client/client.ts';

const DOCUMENTS_GATE = 'orvo_bot_documents_ui';
/** More than a conversation shows at a time. */
const MOST_LINKS = 500;

/** Finds the documents that links lead to. A changed title shows at once. */
export function createDocumentLinks(client: Pick<Client, 'experiments' | 'pageTitles'>) {
  const { experiments, pageTitles } = client;
  const views = createRecentlyUsed<CellView<PageLink | null>>(MOST_LINKS);
  return (href: string): CellView<PageLink | null> | null => {
    const link = parseDocumentLink(href);
    if (!link) return null;
    const { storeId, documentId } = link;
    return views(`${storeId}/${documentId}`, () => {
      const locator = { storeId, id: documentId };
      let known: PageLink | null = null;
      return {
        get() {
          if (!experiments.isGateOn(DOCUMENTS_GATE)) return null;
          const title = pageTitles.titleOf({ kind: 'document', ...link }) ?? '';
          if (known?.title !== title) known = { kind: 'document', locator, title };
          return known;
        },
        subscribe(fn) {
          const stops = [experiments.snapshots.subscribe(fn), pageTitles.subscribeChanges(fn)];
          return () => stops.forEach((stop) => stop());
        },
      };
    });
  };
}
