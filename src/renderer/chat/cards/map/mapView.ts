import { type GeoBounds, locationOf, type Point, TILE_PX } from '../../../../foundation/mapProjection.ts';
import { boundingRect, centreOf, type Rect } from './rects.ts';

const MAX_ZOOM = 18;
const SINGLE_PLACE_ZOOM = 15;
/** Keeps the outermost pins and their labels clear of the edge. */
const PIN_ROOM_PX = { x: 56, y: 44 };

export interface MapView {
  zoom: number;
  /** The map's top-left corner, in world pixels at this zoom. */
  origin: Point;
}

/** What overlays take from each edge. */
export type MapChrome = Partial<Rect>;

export interface MapFrame {
  width: number;
  height: number;
  chrome?: MapChrome | undefined;
}

const clamp = (value: number, least: number, most: number) => Math.max(least, Math.min(most, value));

export function visibleRectOf({ width, height, chrome = {} }: MapFrame): Rect {
  const { left = 0, top = 0, right = 0, bottom = 0 } = chrome;
  return { left, top, right: Math.max(left + 1, width - right), bottom: Math.max(top + 1, height - bottom) };
}

function contentRectOf(frame: MapFrame): Rect {
  const { left, top, right, bottom } = visibleRectOf(frame);
  const x = Math.min(PIN_ROOM_PX.x, (right - left) / 4);
  const y = Math.min(PIN_ROOM_PX.y, (bottom - top) / 4);
  return { left: left + x, top: top + y, right: right - x, bottom: bottom - y };
}

/** The world is never narrower than the map, whatever the maximum. */
const allowedZoom = (zoom: number, width: number, maxZoom = MAX_ZOOM) =>
  clamp(zoom, Math.max(0, Math.log2(width / TILE_PX)), maxZoom);

export const screenPointOf = ({ x, y }: Point, { zoom, origin }: MapView): Point => ({
  x: x * 2 ** zoom - origin.x,
  y: y * 2 ** zoom - origin.y,
});

export const worldPointAt = ({ x, y }: Point, { zoom, origin }: MapView): Point => ({
  x: (origin.x + x) / 2 ** zoom,
  y: (origin.y + y) / 2 ** zoom,
});

/** The view that draws the world point at the screen point. */
export const viewShowing = (point: Point, at: Point, zoom: number): MapView => ({
  zoom,
  origin: { x: point.x * 2 ** zoom - at.x, y: point.y * 2 ** zoom - at.y },
});

export function fitMapView({
  points,
  maxZoom,
  ...frame
}: MapFrame & { points: readonly Point[]; maxZoom?: number }): MapView {
  const extent =
    points.length > 0 ? boundingRect(points) : { left: 0, top: 0, right: TILE_PX, bottom: TILE_PX };
  const content = contentRectOf(frame);
  // An axis without extent gives infinity, and so drops out.
  const scale = Math.min(
    (content.right - content.left) / (extent.right - extent.left),
    (content.bottom - content.top) / (extent.bottom - extent.top),
  );
  const zoom = Number.isFinite(scale) ? Math.log2(scale) : SINGLE_PLACE_ZOOM;
  return viewShowing(centreOf(extent), centreOf(content), allowedZoom(zoom, frame.width, maxZoom));
}

/** Every step is a zoom about the one screen point that both views share, so nothing drifts sideways. */
export function interpolateMapView(from: MapView, to: MapView, fraction: number): MapView {
  const zoom = from.zoom + (to.zoom - from.zoom) * fraction;
  const k = 2 ** (to.zoom - from.zoom);
  const along = (start: number, end: number) => {
    if (Math.abs(k - 1) < 1e-9) return start + (end - start) * fraction;
    const pivot = (k * start - end) / (1 - k);
    return (start + pivot) * 2 ** (zoom - from.zoom) - pivot;
  };
  return { zoom, origin: { x: along(from.origin.x, to.origin.x), y: along(from.origin.y, to.origin.y) } };
}

/** The middle of the map stays on the world. */
export function pannedView({ zoom, origin }: MapView, by: Point, { width, height }: MapFrame): MapView {
  const worldPx = TILE_PX * 2 ** zoom;
  return {
    zoom,
    origin: {
      x: clamp(origin.x + by.x, -width / 2, worldPx - width / 2),
      y: clamp(origin.y + by.y, -height / 2, worldPx - height / 2),
    },
  };
}

export function zoomedView(view: MapView, steps: number, pivot: Point, frame: MapFrame): MapView {
  const zoomed = viewShowing(worldPointAt(pivot, view), pivot, allowedZoom(view.zoom + steps, frame.width));
  return pannedView(zoomed, { x: 0, y: 0 }, frame);
}

export function mapVisibleBounds(view: MapView, frame: MapFrame): GeoBounds {
  const { left, top, right, bottom } = visibleRectOf(frame);
  const [southWest, northEast] = [
    worldPointAt({ x: left, y: bottom }, view),
    worldPointAt({ x: right, y: top }, view),
  ];
  const onEarth = ({ x, y }: Point) => locationOf({ x, y: clamp(y, 0, TILE_PX) });
  const bounds = { southWest: onEarth(southWest), northEast: onEarth(northEast) };
  const isWholeWidth = northEast.x - southWest.x >= TILE_PX;
  if (isWholeWidth) bounds.southWest.longitude = -180;
  if (isWholeWidth || bounds.northEast.longitude === -180) bounds.northEast.longitude = 180;
  return bounds;
}
