/** What a browser brings back from 1Password. Code and key are secrets: they go to the backend and nowhere else. */
export interface OAuthCallback {
  state: string;
  code: string | null;
  error: string | null;
  errorDescription?: string;
  integrationKey: string | null;
}

const LONGEST = { state: 256, code: 2048, error: 64, errorDescription: 512, integrationKey: 2048 };

const placeOf = ({ origin, pathname }: URL) => `${origin}${pathname.replace(/\/$/, '')}`;

/** Null for an address that isn't the way back. */
export function parseOAuthCallback(from: { url: string; redirectUri: string }): OAuthCallback | null {
  const [url, redirectUri] = [URL.parse(from.url), URL.parse(from.redirectUri)];
  if (!url || !redirectUri || placeOf(url) !== placeOf(redirectUri)) return null;
  const bounded = (value: string | null, longest: number) =>
    value && value.length <= longest ? value : null;
  const inQuery = (name: string, longest: number) => bounded(url.searchParams.get(name), longest);
  const state = inQuery('state', LONGEST.state);
  if (state === null) return null;
  const errorDescription = inQuery('error_description', LONGEST.errorDescription);
  return {
    state,
    code: inQuery('code', LONGEST.code),
    error: inQuery('error', LONGEST.error),
    ...(errorDescription !== null && { errorDescription }),
    integrationKey: bounded(
      new URLSearchParams(url.hash.slice(1)).get('integration_key'),
      LONGEST.integrationKey,
    ),
  };
}
