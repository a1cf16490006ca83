/**
 * Some providers don't send browsers back to this computer. They get the address of a relay at the backend, which sends
 * the browser on to the address at the end of the sign-in's state.
 */
export const SIGN_IN_RELAY_PATH = '/connect/relay';

export const relayRedirectUriOf = (backendUrl: string): string =>
  new URL(SIGN_IN_RELAY_PATH, backendUrl).href;

export const relayedState = (stateId: string, loopbackAddress: string): string =>
  `${stateId}.${btoa(loopbackAddress).replaceAll('+', '-').replaceAll('/', '_').replace(/=+$/, '')}`;

/** Callers have to check that the address leads to this computer. */
export function loopbackAddressIn(state: string): URL | null {
  const encoded = state
    .slice(state.lastIndexOf('.') + 1)
    .replaceAll('-', '+')
    .replaceAll('_', '/');
  try {
    return URL.parse(atob(encoded));
  } catch {
    return null;
  }
}
