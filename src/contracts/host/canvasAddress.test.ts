import { expect, test } from 'vitest';
import { buildCanvasUrl, parseCanvasUrl } from './canvasAddress.ts';

const storeId = 'store-abcdefghijklmnopqrstuvwx';
const own = { kind: 'active-user-store', canvasId: 'beds' } as const;
const shared = { kind: 'store', storeId, canvasId: 'beds' } as const;

test('the host can read the canvas addresses that pages build', () => {
  expect(parseCanvasUrl(buildCanvasUrl(own, 'dark', 'room-1'))).toEqual({
    locator: own,
    theme: 'dark',
    layout: 'card',
  });
  expect(parseCanvasUrl(buildCanvasUrl(shared, 'light', 'room-1', 'r_2', 'w-3', 'stage'))).toEqual({
    locator: shared,
    theme: 'light',
    layout: 'stage',
    groupChatId: 'room-1',
    revision: 'r_2',
    widgetId: 'w-3',
  });
});

test.each([
  'tamb-canvas://canvas/user/beds',
  'tamb-canvas://canvas/user/beds?theme=blue',
  'tamb-canvas://canvas/user/beds?theme=dark&room=room-1',
  'tamb-canvas://canvas/user/beds?theme=dark&webgl=card',
  'tamb-canvas://canvas/user/beds?theme=dark&theme=dark',
  'tamb-canvas://canvas/user/beds?theme=dark&more=1',
  'tamb-canvas://canvas/user/beds?rev=1&theme=dark',
  'tamb-canvas://canvas/user/beds?theme=dark&rev=a%20b',
  'tamb-canvas://canvas/user/beds/?theme=dark',
  'tamb-canvas://canvas/user/beds/more?theme=dark',
  'tamb-canvas://canvas/store/beds?theme=dark',
  'tamb-canvas://canvas/store/store-1/beds?theme=dark',
  'tamb-canvas://canvas:8080/user/beds?theme=dark',
  'tamb-canvas://canvas/user/beds?theme=dark#more',
  'tamb-canvas://other/user/beds?theme=dark',
  'https://canvas/user/beds?theme=dark',
])('%s is not the address of a canvas', (address) => expect(parseCanvasUrl(address)).toBeNull());
