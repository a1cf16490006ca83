import { StoreStatusError } from '../presignedUrls.ts';
import type { StoreObject } from './storeObject.ts';

const COPIED_HEADERS = ['content-disposition', 'content-length', 'content-range'];

/** Streams an object through to a page. Its type is that of its path, whatever the store says. */
export async function serveStoreObject(
  object: StoreObject,
  type: string,
  request: Request,
): Promise<Response> {
  const upstream = await object.fetch(request.headers.get('range'), request.signal);
  const { status } = upstream;
  const headers = new Headers({
    'accept-ranges': 'bytes',
    'cache-control': 'no-cache',
    'x-content-type-options': 'nosniff',
  });
  if (status !== 200 && status !== 206) {
    await upstream.body?.cancel();
    if (status !== 416) throw new StoreStatusError(status);
    headers.set('content-range', upstream.headers.get('content-range') ?? `bytes */${object.sizeBytes}`);
    return new Response(null, { status, headers });
  }
  headers.set('content-type', type);
  for (const name of COPIED_HEADERS) {
    const value = upstream.headers.get(name);
    if (value !== null) headers.set(name, value);
  }
  return new Response(upstream.body, { status, headers });
}
