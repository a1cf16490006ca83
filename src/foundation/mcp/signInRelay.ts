/**
 * Some providers send browsers back to no address of this computer. They get that of a relay at the backend, which sends
 * the browser on: the sign-in's state ends with where to.
 */
export const SIGN_IN_RELAY_PATH = '/connect/relay';

export const relayRedirectUriOf = (backendUrl: string): string =>
  new URL(SIGN_IN_RELAY_PATH, backendUrl).href;

export const relayedState = (stateId: string, loopbackAddress: string): string =>
  `${stateId}.${btoa(loopbackAddress).replaceAll('+', '-').replaceAll('/', '_').replace(/=+$/, '')}`;

/** Whoever follows it has to check that it leads to this computer. */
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
