import { expect, test } from 'vitest';
import { locationOf, TILE_PX, worldPointOf } from '../../../../foundation/mapProjection.ts';
import { starStepOf } from './artwork.ts';
import { avoidControls, edgePointerTo, groupOffscreenPointers } from './edgePointers.ts';
import { clusterMapLabels, layoutPinLabels } from './labelLayout.ts';
import {
  fitMapView,
  interpolateMapView,
  mapVisibleBounds,
  screenPointOf,
  worldPointAt,
  zoomedView,
} from './mapView.ts';
import { createMapTileLevels, mapTileCover } from './tiles.ts';

const frame = { width: 800, height: 600 };
const viewAt = (zoom: number, x = 0, y = 0) => ({ zoom, origin: { x, y } });
const near = (x: number, y: number) => ({ x: expect.closeTo(x, 4), y: expect.closeTo(y, 4) });

test('a location maps to its published tile and back, and a pole stays on the map', () => {
  const { x, y } = worldPointOf({ latitude: 51.5074, longitude: -0.1278 });
  expect([x, y].map((px) => Math.floor((px / TILE_PX) * 2 ** 12))).toEqual([2046, 1362]);
  expect(locationOf({ x, y }).latitude).toBeCloseTo(51.5074, 8);
  expect(worldPointOf({ latitude: 90, longitude: 180 })).toEqual(near(TILE_PX, 0));
});

test('a fit centres the places beside the chrome, by the axis that has an extent', () => {
  const [west, east] = [
    { x: 100, y: 200 },
    { x: 101, y: 200 },
  ];
  const view = fitMapView({ ...frame, chrome: { left: 200 }, points: [west, east] });
  expect([screenPointOf(west, view), screenPointOf(east, view)]).toEqual([near(256, 300), near(744, 300)]);
  expect(fitMapView({ ...frame, points: [west, west] }).zoom).toBe(15);
  expect(fitMapView({ width: 2048, height: 600, points: [west], maxZoom: 1 }).zoom).toBe(2);
});

test('a zoom, and every step of the glide to it, keeps the point under the pointer', () => {
  const [from, pivot] = [viewAt(10, 200_000, 150_000), { x: 120, y: 450 }];
  const { x, y } = worldPointAt(pivot, from);
  const halfway = interpolateMapView(from, zoomedView(from, 3, pivot, frame), 0.5);
  expect(halfway.zoom).toBe(11.5);
  expect(screenPointOf({ x, y }, halfway)).toEqual(near(pivot.x, pivot.y));
  expect(interpolateMapView(viewAt(3), viewAt(3, 10, 20), 0.5)).toEqual(viewAt(3, 5, 10));
});

test.each([
  ['wider than the world', viewAt(0, -100), [-180, 180]],
  ['ending on the antimeridian', viewAt(2, 1536), [90, 180]],
  ['across the antimeridian', viewAt(2, 1792), [135, -135]],
])('the bounds of a view %s', (_, view, longitudes) => {
  const { southWest, northEast } = mapVisibleBounds(view, { width: 512, height: 512 });
  expect([southWest.longitude, northEast.longitude]).toEqual(longitudes);
});

test('tiles repeat to the west, stop at the pole, and are left out for a map without size', () => {
  const { tiles, left, top } = mapTileCover({ view: viewAt(2, -100, -100), width: 612, height: 300 });
  expect(tiles.map(({ key, x }) => [key, x])).toEqual([
    ['2/-1/0', 3],
    ['2/0/0', 0],
  ]);
  expect([left, top]).toEqual([-412, 100]);
  expect(mapTileCover({ view: viewAt(2, 5, 5), width: 0, height: 300 }).tiles).toEqual([]);
});

test('zooming in keeps the level before as a backdrop, and zooming out drops it', () => {
  const levels = createMapTileLevels();
  const zooms = [10, 12, 13, 12].map((zoom) =>
    levels(viewAt(zoom), viewAt(10), null).map((level) => level.zoom),
  );
  expect(zooms).toEqual([[10], [10, 12], [10, 12, 13], [10, 12]]);
});

test('pointers on both sides of due west form one group, which points west', () => {
  const items = [
    { x: -900, y: 290 },
    { x: 2000, y: 300 },
    { x: -900, y: 310 },
  ].map((target) => ({ pointer: edgePointerTo(target, frame) }));
  const groups = groupOffscreenPointers(items, frame);
  expect(groups.map(({ members, angleDeg }) => [members.length, Math.abs(Math.round(angleDeg))])).toEqual([
    [2, 180],
    [1, 0],
  ]);
});

test.each([
  ['beside the buttons at the edge', { x: 776, y: 500 }, { x: 730, y: 500 }],
  ['above the credits', { x: 100, y: 576 }, { x: 100, y: 550 }],
  ['where nothing covers it', { x: 24, y: 300 }, { x: 24, y: 300 }],
])('an arrow stands %s', (_, at, want) => {
  const controls = [
    { left: 750, top: 400, right: 790, bottom: 560 },
    { left: 0, top: 570, right: 200, bottom: 600 },
  ];
  expect(avoidControls(at, { frame, controls, sizePx: 40 })).toEqual(want);
});

test('labels merge until no badge overlaps another label', () => {
  const clusters = clusterMapLabels([0, 10, 44, 300].map((x) => ({ x, y: 0, widthPx: 60 })));
  expect(clusters).toMatchObject([
    { x: 18, widthPx: 28, members: { length: 3 } },
    { x: 300, widthPx: 60 },
  ]);
});

test('the selected pin covers its neighbour, and labels yield to earlier ones and to controls', () => {
  const spots = { first: 100, crowded: 150, covered: 320, selected: 300, underControl: 600 };
  const layouts = layoutPinLabels({
    pins: Object.entries(spots).map(([id, x]) => ({ id, x, y: 100, widthPx: 80 })),
    selectedId: 'selected',
    controls: [{ left: 590, top: 120, right: 700, bottom: 200 }],
  });
  const idsWhere = (holds: (layout: ReturnType<typeof layouts.get>) => unknown) =>
    [...layouts.keys()].filter((id) => holds(layouts.get(id)));
  expect(idsWhere((layout) => !layout?.label?.isCrowded)).toEqual(['selected', 'first']);
  expect(idsWhere((layout) => layout?.isCovered)).toEqual(['covered']);
  expect(idsWhere((layout) => layout?.isExpanded)).toEqual(['selected']);
});

test('ratings are rounded to the nearest half star', () => {
  expect([4.3, 4.2, -1, 7, Number.NaN].map(starStepOf)).toEqual([9, 8, 0, 10, 0]);
});
