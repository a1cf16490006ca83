import { parseCanvasWebLink } from '../../../foundation/model/links/canvasLinks.ts';
import { createRecentlyUsed } from '../../../foundation/recentlyUsed.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { deriveCell } from '../../../foundation/resources/deriveCell.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import type { PageLink, PageLinks } from '../../chat/links/pageLinks.tsx';
import type { Client } from '../../client/client.ts';
import type { CanvasShareRecord } from '../../client/library/canvasShare.ts';

const PAGES_GATE = 'orvo_bot_library_pages';
/** More than a conversation shows at a time. */
const MOST_LINKS = 500;

const noPage: CellView<null> = createCell(null);

/** Finds the canvases that links lead to. What is known of each is read once a link to it is on screen. */
export function createCanvasLinks(
  client: Pick<Client, 'accountScope' | 'canvasShare' | 'experiments'>,
): Pick<PageLinks, 'pageOf' | 'canvasOf'> {
  const { canvasShare, experiments } = client;
  /** By account, since the stores of one that has left tell nothing any more. */
  const viewsByAccount = new WeakMap<AbortSignal, ReturnType<typeof createRecentlyUsed<CellView<unknown>>>>();

  function view<Value>(
    key: string,
    storeId: string,
    canvasId: string,
    read: (record: CanvasShareRecord | undefined) => Value,
  ) {
    const account = client.accountScope();
    const views = viewsByAccount.get(account) ?? createRecentlyUsed<CellView<unknown>>(MOST_LINKS);
    viewsByAccount.set(account, views);
    return views(key, () => {
      const { state, prefetch } = canvasShare.handleFor({ kind: 'store', storeId, canvasId });
      const isOn = () => experiments.isGateOn(PAGES_GATE);
      const { snapshots } = deriveCell([state, experiments.snapshots], () =>
        isOn() ? read(shownValue(state.get())) : null,
      );
      return {
        get: snapshots.get,
        subscribe(fn) {
          if (isOn()) prefetch();
          return snapshots.subscribe(fn);
        },
      };
    }) as CellView<Value | null>;
  }

  return {
    pageOf(href) {
      const link = parseCanvasWebLink(href);
      if (!link) return noPage;
      const { storeId, canvasId } = link.locator;
      const page = { kind: 'canvas', locator: { storeId, id: canvasId } } as const;
      return view<PageLink>(`page ${storeId} ${canvasId}`, storeId, canvasId, (record) => ({
        ...page,
        title: record?.title ?? '',
      }));
    },
    canvasOf: ({ storeId, id }) =>
      view(`canvas ${storeId} ${id}`, storeId, id, (record) => ({
        isDeleted: record?.deleted ?? false,
        ...(record?.share?.pageUrl && { shareUrl: record.share.pageUrl }),
      })),
  };
}
