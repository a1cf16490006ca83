import type { PlacesCard } from '../../../../card-formats/places/places.ts';

/** Google's places may only be shown on Google's maps. */
export const permitsOwnMap = (provider: PlacesCard['provider']): boolean => provider !== 'google';

export const hasPlacesMap = ({ provider, places }: PlacesCard): boolean =>
  permitsOwnMap(provider) && places.some(({ location }) => location);
