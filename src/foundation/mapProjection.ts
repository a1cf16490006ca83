/** The edge of a map tile. At zoom 0 one tile is the whole world. */
export const TILE_PX = 512;

/** Beyond it, the Web Mercator plane would no longer be square. */
const MAX_LATITUDE = 85.0511287798066;
const RADIANS = Math.PI / 180;

export interface Point {
  x: number;
  y: number;
}

export interface GeoLocation {
  latitude: number;
  longitude: number;
}

export interface GeoBounds {
  southWest: GeoLocation;
  northEast: GeoLocation;
}

/** Place on the map, in pixels at zoom 0 from the north-west corner of the world. */
export function worldPointOf({ latitude, longitude }: GeoLocation): Point {
  const angle = Math.max(-MAX_LATITUDE, Math.min(MAX_LATITUDE, latitude)) * RADIANS;
  return {
    x: ((longitude + 180) / 360) * TILE_PX,
    y: (0.5 - Math.asinh(Math.tan(angle)) / (2 * Math.PI)) * TILE_PX,
  };
}

export const locationOf = ({ x, y }: Point): GeoLocation => ({
  latitude: Math.atan(Math.sinh(Math.PI * (1 - (2 * y) / TILE_PX))) / RADIANS,
  longitude: (wrapped(x, TILE_PX) / TILE_PX) * 360 - 180,
});

/** The remainder that is never negative: the world repeats to the east and the west. */
export const wrapped = (value: number, period: number): number => ((value % period) + period) % period;
