/** The hosts of the app's schemes that scripts read from. */
const FETCHABLE = 'https://tamb-media.tamb.invalid https://tamb-product-image.tamb.invalid';

/** What the app's documents and workers may load. `socketOrigin` is where the runtime serves their ports. */
export const appContentPolicy = (socketOrigin: string): string =>
  [
    "default-src 'self'",
    "style-src 'self' 'unsafe-inline'",
    "font-src 'self' data:",
    "img-src 'self' data: blob: https: tamb-media: tamb-avatar: tamb-favicon: tamb-product-image:",
    "media-src 'self' data: blob: tamb-media:",
    `connect-src 'self' data: blob: ${FETCHABLE} ${socketOrigin}`,
    'frame-src https://*.invalid',
    "worker-src 'self' blob:",
    "object-src 'none'",
    "base-uri 'none'",
    "form-action 'none'",
    "frame-ancestors 'none'",
  ].join('; ');
