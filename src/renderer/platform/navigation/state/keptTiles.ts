import type { TileVisibility } from './navigationState.ts';

const HIDDEN_TILES_KEPT = 8;

/** Which tabs stay mounted: those in sight, and behind them the ones seen last. */
export function keptTilesAfter(kept: readonly string[], tiles: TileVisibility): readonly string[] {
  const shown = Object.keys(tiles).filter((text) => tiles[text]?.shown);
  const hidden = kept.filter((text) => tiles[text] && !tiles[text].shown);
  return [...shown, ...hidden.slice(0, HIDDEN_TILES_KEPT)];
}
