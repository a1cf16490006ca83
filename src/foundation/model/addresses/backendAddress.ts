import { isLoopbackHostname } from '../../validate/webUrl.ts';

/** Leads nowhere until a distribution sets its own, so that an unconfigured app calls nobody. */
export const DEFAULT_MIVREN_BACKEND_URL = 'https://api.mivren.invalid';

/** Only a developer's own backend hands out sessions without a sign-in. */
export function isDevSessionBackend(backendUrl: string | URL): boolean {
  const url = URL.parse(String(backendUrl));
  return url !== null && /^https?:$/.test(url.protocol) && isLoopbackHostname(url.hostname);
}
