import type { PagePlatform } from '../../../client/transport/bootFacts.ts';

export type Destination = string | { latitude: number; longitude: number };

/** Only on macOS does every computer have a maps app that opens such a link. */
export function directionsLinkOf(destination: Destination, platform: PagePlatform): string | null {
  if (platform !== 'mac') return null;
  const address =
    typeof destination === 'string'
      ? encodeURIComponent(destination.toWellFormed())
      : `${destination.latitude},${destination.longitude}`;
  return `maps://?daddr=${address}`;
}
