import { isLoopbackHostname } from '../../../foundation/validate/webUrl.ts';
import { isSameSiteOAuthEndpoint } from '../rules/sameSiteEndpoint.ts';

/** The address as it may be opened in the browser, or null: who signs in over plain HTTP gives the password away. */
export function acceptAuthorizationUrl(authorizationUrl: string, serverUrl = ''): string | null {
  const url = URL.parse(authorizationUrl.trim());
  if (!url) return null;
  const isBothHere =
    url.protocol === 'http:' &&
    isLoopbackHostname(url.hostname) &&
    isLoopbackHostname(URL.parse(serverUrl)?.hostname ?? '');
  return url.protocol === 'https:' || isBothHere || isSameSiteOAuthEndpoint(url.href, serverUrl)
    ? url.href
    : null;
}
