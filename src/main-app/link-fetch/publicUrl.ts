import { isIP } from 'node:net';
import { bareHostOf } from '../../foundation/network/hosts.ts';
import { isNonPublicHost } from '../../foundation/network/publicAddresses.ts';

/** A rule forbids the address. Asking again changes nothing. */
export class LinkPreviewRefusal extends Error {
  override name = 'LinkPreviewRefusal';
}

const MOST_URL_CHARACTERS = 2048;

/** The parser has turned every spelling of an IP address into the usual one before the host is judged. */
export function parseSafeLinkPreviewUrl(text: string): URL {
  if (text.length > MOST_URL_CHARACTERS) throw new LinkPreviewRefusal('Link preview URL is too long.');
  const url = URL.parse(text);
  if (!url) throw new LinkPreviewRefusal('Link preview URL must be an absolute HTTPS URL.');
  if (url.protocol !== 'https:') throw new LinkPreviewRefusal('Link previews require HTTPS.');
  if (url.username || url.password)
    throw new LinkPreviewRefusal('Link preview URLs cannot contain credentials.');
  if (url.port !== '') throw new LinkPreviewRefusal('Link preview URLs cannot use a custom port.');
  const host = normalizedHostOf(url);
  if (isNonPublicHost(host))
    throw new LinkPreviewRefusal(
      isIP(host) === 0
        ? 'Link preview URL has a non-public hostname.'
        : 'Link preview URL has a non-public IP address.',
    );
  return url;
}

/** Without brackets, and without the closing dot, which a TLS server name may not have. */
export const normalizedHostOf = (url: URL): string => bareHostOf(url).replace(/\.+$/, '');
