// Pictures of other sites that the host fetches for the pages.

export const FAVICON_SCHEME = 'tamb-favicon';
export const PRODUCT_IMAGE_SCHEME = 'tamb-product-image';

/** Names the site alone, so all links to it share one icon. Null for what is no web address on a usual port. */
export function faviconAddressOf(link: string): string | null {
  const url = URL.parse(link);
  const isWeb = url?.protocol === 'https:' || url?.protocol === 'http:';
  return isWeb && url.port === '' ? `${FAVICON_SCHEME}://site/${encodeURIComponent(url.hostname)}` : null;
}

export function faviconSiteOf(address: string): URL | null {
  const host = /^\/([\w.-]+)$/.exec(URL.parse(address)?.pathname ?? '')?.[1];
  return host ? URL.parse(`https://${host}/`) : null;
}

/** The address in a form that scripts may fetch, and whose pixels a canvas gives out. */
export const productImageSampleUrlOf = (source: string): string =>
  `https://${PRODUCT_IMAGE_SCHEME}.tamb.invalid/sample/?${new URLSearchParams({ source })}`;

export const productImageSampleSourceOf = (address: string): string | null =>
  URL.parse(address)?.searchParams.get('source') || null;
