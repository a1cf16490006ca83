/** Players ask for a film piece by piece, and the browser joins only pieces from a host, not from a bare scheme. */
const MEDIA = 'https://tamb-media.tamb.invalid';
/** The hosts of the app's schemes that scripts read from. */
const FETCHABLE = `${MEDIA} https://tamb-product-image.tamb.invalid https://tamb-billing.tamb.invalid`;

/** The local cloud serves the pictures of its cards by plain http, which a packaged app never admits. */
export function localPicturesOriginOf(websiteUrl: string | undefined, isPackaged: boolean): string | null {
  const url = isPackaged ? null : URL.parse(websiteUrl ?? '');
  return url?.protocol === 'http:' && url.hostname === '127.0.0.1' ? url.origin : null;
}

/** Where a call's sound goes. The network's gate lets a page reach only the one service that the host has named. */
const speechServices = (isPackaged: boolean) => (isPackaged ? 'wss:' : 'wss: ws://127.0.0.1:*');

export interface ContentPolicyFacts {
  /** Where the runtime serves the pages' ports. */
  socketOrigin: string;
  localPicturesOrigin: string | null;
  isPackaged: boolean;
}

/** What the app's documents and workers may load. */
export const appContentPolicy = ({
  socketOrigin,
  localPicturesOrigin,
  isPackaged,
}: ContentPolicyFacts): string =>
  [
    "default-src 'self'",
    // The PDF reader decodes pictures by WebAssembly of the app's own.
    "script-src 'self' 'wasm-unsafe-eval'",
    "style-src 'self' 'unsafe-inline'",
    "font-src 'self' data:",
    `img-src 'self' data: blob: https: tamb-media: tamb-avatar: tamb-favicon: tamb-product-image: ${localPicturesOrigin ?? ''}`.trim(),
    `media-src 'self' data: blob: ${MEDIA}`,
    `connect-src 'self' data: blob: ${FETCHABLE} ${socketOrigin} ${speechServices(isPackaged)}`,
    'frame-src https://*.invalid',
    "worker-src 'self' blob:",
    "object-src 'none'",
    "base-uri 'none'",
    "form-action 'none'",
    "frame-ancestors 'none'",
  ].join('; ');
