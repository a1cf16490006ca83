import type { CanvasAsset } from '../../../contracts/host/library.ts';
import type { CanvasLocator } from '../../../contracts/host/pages.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { TambDomainError } from '../../../foundation/errors/domainError.ts';
import { isFetchable, type StoreAccess } from '../attachments/presignedUrls.ts';
import { readBodyWithin } from '../readBodyWithin.ts';
import type { CanvasAssetRecord } from './canvasRecords.ts';

class CanvasAssetUnavailableError extends TambDomainError {
  override name = 'CanvasAssetUnavailableError';
}

/** The files of the canvases that were shown, and where to get them. */
export interface CanvasAssets {
  note(locator: CanvasLocator, groupChatId: string | undefined, assets: readonly CanvasAssetRecord[]): void;
  read(locator: CanvasLocator, name: string, groupChatId: string | undefined): Promise<CanvasAsset>;
  clear(): void;
}

export interface CanvasAssetDeps extends StoreAccess {
  clock: Clock;
  /** Asks the backend, which signs new addresses. */
  list(locator: CanvasLocator, groupChatId: string | undefined): Promise<readonly CanvasAssetRecord[]>;
}

const MOST_BYTES = 16 * 1024 * 1024;
/** An address must have this much time left when a download begins. */
const EXPIRY_MARGIN_MS = 10_000;
const TIMEOUT_MS = 60_000;

interface FetchedAsset {
  ok: boolean;
  status: number;
  contentType: string | null;
  bytes: Uint8Array;
}

/** The address is signed, and a redirect would lead away from what was signed. */
async function fetchCanvasAsset(
  fetch: typeof globalThis.fetch,
  url: string,
  signal: AbortSignal,
  mostBytes: number,
): Promise<FetchedAsset> {
  const response = await fetch(url, { signal, redirect: 'error' });
  const contentType = response.headers.get('content-type');
  const failed = (status: number) => ({ ok: false, status, contentType, bytes: new Uint8Array() });
  if (!response.ok) {
    await response.body?.cancel();
    return failed(response.status);
  }
  const body = await readBodyWithin(response, mostBytes, signal);
  return 'bytes' in body
    ? { ok: true, status: response.status, contentType, bytes: body.bytes }
    : failed(413);
}

const keyOf = (locator: CanvasLocator, groupChatId = '') => JSON.stringify([locator, groupChatId]);

export function createCanvasAssets({ clock, list, ...store }: CanvasAssetDeps): CanvasAssets {
  const known = new Map<string, readonly CanvasAssetRecord[]>();
  const load = async ({ url, contentType }: CanvasAssetRecord) => {
    if (!isFetchable(url, store))
      throw new CanvasAssetUnavailableError('The file’s address isn’t a web address.');
    const signal = AbortSignal.timeout(TIMEOUT_MS);
    const { ok, status, bytes, ...file } = await fetchCanvasAsset(store.fetch, url, signal, MOST_BYTES);
    const type = contentType || file.contentType || 'application/octet-stream';
    return { ok, status, asset: { contentType: type, bytes } };
  };

  return {
    note: (locator, groupChatId, assets) => void known.set(keyOf(locator, groupChatId), assets),
    async read(locator, name, groupChatId) {
      const find = (assets: readonly CanvasAssetRecord[] = []) => assets.find((asset) => asset.name === name);
      const noted = find(known.get(keyOf(locator, groupChatId)));
      if (noted && noted.expiresAtMs - EXPIRY_MARGIN_MS > clock.now()) {
        const file = await load(noted);
        // This computer's clock may be wrong, and the address older than it seems.
        if (file.ok) return file.asset;
      }
      const listed = find(await list(locator, groupChatId));
      if (!listed) throw new CanvasAssetUnavailableError('The page has no such file.');
      const file = await load(listed);
      if (!file.ok) throw new CanvasAssetUnavailableError(`The file's store answered ${file.status}.`);
      return file.asset;
    },
    clear: () => known.clear(),
  };
}
