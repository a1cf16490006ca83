import { CANVAS_DELETED, type CanvasLocator, type CanvasShare } from '../../../contracts/host/pages.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import type { Resource } from '../../../foundation/resources/resource.ts';
import { createHostResource, type HostReadDeps } from '../reads/hostReads.ts';
import type { PageNews } from './pageNews.ts';
import { createStoresByKey } from '../lookups/storesByKey.ts';

export interface CanvasShareRecord {
  storeId: string | null;
  canvasId: string;
  share: CanvasShare | null;
  title: string | null;
  updatedAtMs: number | null;
  deleted: boolean;
}

const SHARE_FIELDS = [
  'visibility',
  'canShareToTeam',
  'canSharePublic',
  'teamShareRequiresAccessList',
  'teamShareBlockedByAdmin',
  'publicShareWithheldForEnterprise',
  'isForeign',
  'pageUrl',
  'canRename',
] as const;
const RECORD_FIELDS = ['storeId', 'canvasId', 'title', 'updatedAtMs', 'deleted'] as const;

const isSameRecord = (a: CanvasShareRecord, b: CanvasShareRecord) =>
  RECORD_FIELDS.every((field) => a[field] === b[field]) &&
  SHARE_FIELDS.every((field) => a.share?.[field] === b.share?.[field]);

const FRESH_MS = 60_000;

/** Another store may have a canvas of the same id. */
export const canvasKeyOf = (locator: CanvasLocator): string =>
  locator.kind === 'store' ? `${locator.storeId}/${locator.canvasId}` : locator.canvasId;

/** With whom each canvas is shared. What this window changes or hears shows at once. */
export function createCanvasShareStore(
  deps: HostReadDeps,
  pageTitles: Pick<PageNews, 'subscribeChanges' | 'titleOf'>,
) {
  const resources = createStoresByKey<Resource<CanvasShareRecord>>();

  const recordOf = (locator: CanvasLocator): CanvasShareRecord =>
    shownValue(resourceOf(locator).snapshots.get()) ?? {
      storeId: 'storeId' in locator ? locator.storeId : null,
      canvasId: locator.canvasId,
      share: null,
      title: null,
      updatedAtMs: null,
      deleted: false,
    };
  const resourceOf = (locator: CanvasLocator): Resource<CanvasShareRecord> =>
    resources.obtain(canvasKeyOf(locator), () =>
      createHostResource<CanvasShareRecord>(deps, {
        domain: 'media',
        operation: 'getCanvasShare',
        freshMs: FRESH_MS,
        quietRevalidation: { isSameValue: isSameRecord },
        async read(signal) {
          try {
            const share = await deps.desktop.getCanvasShare({ locator }, { signal });
            const record = recordOf(locator);
            // A newer title may have been heard of while this was read.
            const title = pageTitles.titleOf({ kind: 'canvas', canvasId: locator.canvasId }) ?? share?.title;
            return { ...record, share, title: title ?? record.title };
          } catch (error) {
            // Nobody tells of a canvas that was deleted on another device.
            if (!(error instanceof ClientError) || error.failure.code !== CANVAS_DELETED) throw error;
            return { ...recordOf(locator), deleted: true };
          }
        },
      }),
    );
  const patch = (locator: CanvasLocator, change: Partial<CanvasShareRecord>) =>
    resourceOf(locator).ingest({ ...recordOf(locator), ...change });

  pageTitles.subscribeChanges((page, title) => {
    if (page.kind !== 'canvas') return;
    for (const resource of resources.all()) {
      const record = shownValue(resource.snapshots.get());
      if (record?.canvasId === page.canvasId) resource.ingest({ ...record, title });
    }
  });

  return {
    ...resources.lifecycle,
    handleFor(locator: CanvasLocator) {
      const { snapshots: state, load, refresh, ingest } = resourceOf(locator);
      return { state, load, refresh, prefetch: () => void load(), ingest, patch: patch.bind(null, locator) };
    },
    noteDeleted(locator: CanvasLocator) {
      patch(locator, { deleted: true });
      // Cards may name the user's own store without its id.
      const { canvasId } = locator;
      if (resources.peek(canvasId)) patch({ kind: 'active-user-store', canvasId }, { deleted: true });
    },
  };
}

export type CanvasShareStore = ReturnType<typeof createCanvasShareStore>;
