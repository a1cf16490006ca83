import { type Point, TILE_PX, wrapped } from '../../../../foundation/mapProjection.ts';
import { type MapView, viewShowing, worldPointAt } from './mapView.ts';

/** Keeps an edge that lies on a tile boundary from pulling in another column. */
const EPSILON = 1e-9;

export interface MapTile {
  key: string;
  x: number;
  y: number;
  zoom: number;
  left: number;
  top: number;
}

export interface MapTileLayer {
  zoom: number;
  left: number;
  top: number;
  scale: number;
  tiles: MapTile[];
}

export interface TileLevel {
  zoom: number;
  /** The view whose extent decides which tiles are drawn, when that isn't the one on screen. */
  cover?: MapView;
}

export interface MapGlide {
  from: MapView;
  /** The zoom whose tiles stay live for the whole glide. */
  floorZoom?: number;
}

export function mapTileCover({
  view,
  cover = view,
  width,
  height,
  tileZoom: zoom = Math.ceil(view.zoom),
}: {
  view: MapView;
  cover?: MapView | undefined;
  width: number;
  height: number;
  tileZoom?: number;
}): MapTileLayer {
  const count = 2 ** zoom;
  const scale = 2 ** (view.zoom - zoom);
  const edge = TILE_PX * 2 ** (cover.zoom - zoom);
  const firstColumn = Math.floor(cover.origin.x / edge + EPSILON);
  const lastColumn = Math.ceil((cover.origin.x + width) / edge - EPSILON) - 1;
  const firstRow = Math.max(0, Math.floor(cover.origin.y / edge));
  const lastRow = Math.min(count - 1, Math.ceil((cover.origin.y + height) / edge) - 1);

  const tiles: MapTile[] = [];
  if (width > 0 && height > 0)
    for (let row = firstRow; row <= lastRow; row++)
      for (let column = firstColumn; column <= lastColumn; column++)
        tiles.push({
          key: `${zoom}/${column}/${row}`,
          x: wrapped(column, count),
          y: row,
          zoom,
          left: (column - firstColumn) * TILE_PX,
          top: (row - firstRow) * TILE_PX,
        });
  return {
    zoom,
    left: firstColumn * TILE_PX * scale - view.origin.x,
    top: firstRow * TILE_PX * scale - view.origin.y,
    scale,
    tiles,
  };
}

export const liveTileZoom = (view: MapView, glide: MapGlide | null): number =>
  Math.ceil(glide?.floorZoom ?? view.zoom);

/** One for each map: after zooming in, it keeps the coarser level under the finer one while that loads. */
export function createMapTileLevels() {
  let remembered: { live: number; held: TileLevel | null } | undefined;

  return function mapTileLevels(view: MapView, fitted: MapView, glide: MapGlide | null): TileLevel[] {
    const live = liveTileZoom(view, glide);
    if (remembered?.live !== live)
      remembered = {
        live,
        held: remembered && remembered.live < live ? { zoom: remembered.live, cover: view } : null,
      };
    const backdrop = glide ? { zoom: Math.ceil(glide.from.zoom), cover: glide.from } : remembered.held;
    const base = Math.ceil(fitted.zoom);

    const levels: TileLevel[] = [{ zoom: live }];
    if (base < live) levels.push({ zoom: base });
    if (backdrop && backdrop.zoom !== base && backdrop.zoom !== live) levels.push(backdrop);
    return levels.sort((a, b) => a.zoom - b.zoom);
  };
}

const GROUND_STEP = 3;

/** Two far coarser levels. Their few tiles reach well beyond the view, and show wherever a drag or a zoom outruns the rest. */
export function groundLevels(live: number, view: MapView, middle: Point): TileLevel[] {
  const nearest = Math.floor((live - 1) / GROUND_STEP) * GROUND_STEP;
  const cover = viewShowing(worldPointAt(middle, view), middle, view.zoom - GROUND_STEP);
  return [{ zoom: nearest - GROUND_STEP, cover }, { zoom: nearest }].filter(({ zoom }) => zoom >= 0);
}
