import { byteRangeResponse, type LoadedMedia, notFound } from './byteRanges.ts';
import { readMediaAddress } from './mediaAddress.ts';

const KEPT_MEDIA = 64;

type MediaRead = ({ kind: 'loaded' } & LoadedMedia) | { kind: 'refused'; status: number; headers: Headers };

interface SharedRead {
  result: Promise<MediaRead>;
  abort: AbortController;
  waiting: number;
  isSettled: boolean;
}

export interface RemoteMediaOptions {
  backendUrl: string;
  readBackendHeaders(): Promise<HeadersInit>;
  fetch?: typeof globalThis.fetch;
}

/** Media that the backend gives out, fetched once for all who ask. */
export interface RemoteMediaCache {
  /** Null for an address that names no media of the backend. */
  serve(request: Request): Promise<Response | null>;
  /** For a change of account: what one account may see isn't for the next. */
  clear(): void;
}

export function createRemoteMediaCache(options: RemoteMediaOptions): RemoteMediaCache {
  const { backendUrl, readBackendHeaders, fetch = globalThis.fetch } = options;
  /** The running reads, from the one asked for longest ago to the latest. */
  const reads = new Map<string, SharedRead>();

  const load = async (url: string, signal: AbortSignal): Promise<MediaRead> => {
    const response = await fetch(url, { headers: await readBackendHeaders(), signal });
    if (!response.ok) {
      await response.body?.cancel();
      return { kind: 'refused', status: response.status, headers: refusalHeaders(response.headers) };
    }
    const bytes = new Uint8Array(await response.arrayBuffer());
    return { kind: 'loaded', bytes, contentType: response.headers.get('content-type') };
  };

  const startRead = (url: string): SharedRead => {
    const abort = new AbortController();
    const read: SharedRead = { result: load(url, abort.signal), abort, waiting: 0, isSettled: false };
    const settle = (isKept: boolean) => {
      read.isSettled = true;
      if (!isKept && reads.get(url) === read) reads.delete(url);
    };
    read.result.then(
      ({ kind }) => settle(kind === 'loaded'),
      () => settle(false),
    );
    return read;
  };

  const acquire = (url: string, signal: AbortSignal): Promise<MediaRead> => {
    signal.throwIfAborted();
    const read = reads.get(url) ?? startRead(url);
    reads.delete(url);
    reads.set(url, read);
    const [oldest] = reads.keys();
    if (reads.size > KEPT_MEDIA && oldest !== undefined) reads.delete(oldest);

    read.waiting += 1;
    const leave = () => {
      read.waiting -= 1;
      if (read.waiting > 0 || read.isSettled) return;
      // The next caller must not wait for a read that is being given up.
      if (reads.get(url) === read) reads.delete(url);
      read.abort.abort();
    };
    signal.addEventListener('abort', leave, { once: true });
    return read.result.finally(() => signal.removeEventListener('abort', leave));
  };

  return {
    async serve(request) {
      const address = readMediaAddress(request.url);
      if (address?.source !== 'backend') return null;
      const url = resolveAtBackend(address.path, address.search, backendUrl);
      if (!url) return notFound();
      try {
        const read = await acquire(url, request.signal);
        if (read.kind === 'refused') return new Response(null, read);
        return byteRangeResponse(read, request.headers.get('range'));
      } catch {
        return new Response(null, { status: 503 });
      }
    },
    clear() {
      for (const { abort, isSettled } of reads.values()) if (!isSettled) abort.abort();
      reads.clear();
    },
  };
}

/** Null for a path that leads to another host: the request carries the account's credentials. */
function resolveAtBackend(path: string, search: URLSearchParams, backendUrl: string): string | null {
  const url = URL.parse(path, backendUrl);
  if (!url || url.origin !== URL.parse(backendUrl)?.origin) return null;
  url.search = search.toString();
  return url.href;
}

const refusalHeaders = (headers: Headers) => {
  const retryAfter = headers.get('retry-after');
  return new Headers({ 'cache-control': 'no-store', ...(retryAfter && { 'retry-after': retryAfter }) });
};
