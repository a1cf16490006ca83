import type { PagePlatform } from '../../../client/transport/bootFacts.ts';

export type Destination = string | { latitude: number; longitude: number };

/** Only macOS has a maps app that every computer answers a link with. */
export function directionsLinkOf(destination: Destination, platform: PagePlatform): string | null {
  if (platform !== 'mac') return null;
  const address =
    typeof destination === 'string'
      ? encodeURIComponent(destination.toWellFormed())
      : `${destination.latitude},${destination.longitude}`;
  return `maps://?daddr=${address}`;
}
