import { expect, test, vi } from 'vitest';
import { createRuntimeDouble } from '../../../desktop-runtime/double/runtimeDouble.ts';
import { createTexts } from '../../../foundation/messages/texts.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { createTrayBots } from './trayBots.ts';
import { circularAvatar, circularMask, faceOnBody, tint } from './trayImages.ts';
import { trayMenuOf } from './trayMenu.ts';
import { createTrayPainter } from './trayPainter.ts';

const { pictures } = createRuntimeDouble().runtime;
const texts = createTexts([{ locale: 'en', messages: {} }]);
const plain = (width: number, height: number, pixel: number[], scale = 1) => ({
  width,
  height,
  scale,
  bytes: Uint8Array.from({ length: width * height * 4 }, (_, at) => pixel[at % 4]!),
});

test('a circular mask keeps the middle, removes the corners and fades at the rim', () => {
  const { bytes } = circularMask(plain(9, 9, [200, 200, 200, 255]));
  const alphaAt = (x: number, y: number) => bytes[(y * 9 + x) * 4 + 3]!;
  expect([alphaAt(4, 4), alphaAt(0, 0)]).toEqual([255, 0]);
  expect(alphaAt(1, 1)).toBeGreaterThan(0);
  expect(alphaAt(1, 1)).toBeLessThan(255);
});

test('a wide photo is cropped to its middle, and a black tint changes nothing', async () => {
  // Five columns, of which the second and the third are red.
  const wide = plain(5, 2, [255, 0, 0, 255]);
  for (const column of [1, 2, 6, 7]) wide.bytes.set([0, 0, 255, 255], column * 4);
  const avatar = await circularAvatar(pictures.fromPixels([wide]), 2, pictures);
  const { bytes } = await avatar!.pixels(1);
  expect([bytes[0], bytes[2]! > 100]).toEqual([0, true]);
  const picture = pictures.fromPixels([plain(2, 2, [0, 0, 0, 255])]);
  expect(await tint(picture, 'black', pictures)).toBe(picture);
  expect((await (await tint(picture, 'green', pictures)).pixels()).bytes[1]).toBeGreaterThan(100);
});

test('closing eyes grow flat, and the body stays', async () => {
  const face = plain(4, 9, [0, 0, 0, 0]);
  for (let row = 2; row < 7; row++) face.bytes.set([0, 0, 0, 255], (row * 4 + 1) * 4);
  const figure = {
    body: pictures.fromPixels([plain(4, 9, [0, 200, 0, 255])]),
    face: pictures.fromPixels([face]),
  };
  const darkRows = async (open: number) => {
    const { bytes } = await (await faceOnBody(figure, { open, gaze: [0, 0] }, pictures)).pixels(1);
    return Array.from({ length: 9 }, (_, row) => bytes[(row * 4 + 1) * 4 + 1]!).filter((green) => green < 100)
      .length;
  };
  expect([await darkRows(1), await darkRows(0.2)]).toEqual([5, 1]);
});

test('a Bot whose looks haven’t changed keeps blinking, and without a Bot the app’s own icon returns', async () => {
  const clock = createManualClock();
  const show = vi.fn();
  const painter = createTrayPainter<{ key: string }, string>({
    show,
    product: 'app',
    faceOf: ({ key }) =>
      key === 'photo'
        ? { kind: 'still', image: 'photo' }
        : { kind: 'animated', frames: Array.from({ length: 40 }, (_, frame) => `${key} ${frame}`) },
    random: () => 0.5,
    clock,
  });
  painter.paint(null);
  painter.paint({ agentId: 'a', avatar: { key: 'blob' } });
  painter.paint({ agentId: 'a', avatar: { key: 'blob' } });
  expect(show.mock.calls).toEqual([['blob 0']]);
  await clock.advance(10_000);
  expect(show.mock.calls).toContainEqual(['blob 4']);
  painter.paint({ agentId: 'a', avatar: { key: 'photo' } });
  painter.paint(null);
  painter.paint(null);
  await clock.advance(20_000);
  expect(show.mock.calls.slice(-2)).toEqual([['photo'], ['app']]);
});

test('the menu lists the user’s Bots, with those that are waiting first, and no groups', async () => {
  const onChanged = vi.fn();
  const server = { id: 'wren', name: 'Wren', isGroup: false, memberIds: [] };
  const bots = createTrayBots({ readServerAgents: async () => [server], onChanged });
  const listed = (id: string, lastActivityAt: number, more = {}) => ({
    identity: { id, name: id.toUpperCase(), isGroup: false, memberIds: [], ...more },
    status: { agentId: id, client: { lastActivityAt }, live: { isRunning: false } },
  });
  bots.takeReport({
    kind: 'agents-listed',
    isWhole: true,
    agents: [listed('otis', 1), listed('pip', 3), listed('all', 9, { isGroup: true })],
  });
  const awaitingUserResponse = { reason: '', since: 1 };
  bots.takeReport({
    kind: 'agent-status',
    frame: { agentId: 'wren', live: { isRunning: false, awaitingUserResponse } },
  });
  await vi.waitFor(() => expect(bots.list()).toHaveLength(3));
  const items = trayMenuOf(bots.list(), texts);
  expect(items.map((item) => (item.kind === 'bot' ? [item.label, item.slot] : item.kind))).toEqual([
    'heading',
    ['Wren', 1],
    'heading',
    ['PIP', 2],
    ['OTIS', 3],
    'separator',
    'open-app',
    'settings',
    'separator',
    'quit',
  ]);
});
