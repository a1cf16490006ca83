import { isLoopbackHostname } from '../../../foundation/validate/webUrl.ts';

/** The address if it may be opened in the browser, or null: a sign-in over plain HTTP gives the password away. */
export async function acceptAuthorizationUrl(
  authorizationUrl: string,
  serverUrl = '',
): Promise<string | null> {
  const url = URL.parse(authorizationUrl.trim());
  if (!url) return null;
  const isBothHere =
    url.protocol === 'http:' &&
    isLoopbackHostname(url.hostname) &&
    isLoopbackHostname(URL.parse(serverUrl)?.hostname ?? '');
  if (url.protocol === 'https:' || isBothHere) return url.href;
  // This module brings the list of all public suffixes along, and few sign-ins need it.
  const { isSameSiteOAuthEndpoint } = await import('./sameSiteEndpoint.ts');
  return isSameSiteOAuthEndpoint(url.href, serverUrl) ? url.href : null;
}
