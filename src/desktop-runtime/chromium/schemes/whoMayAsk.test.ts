import { expect, test } from 'vitest';
import type { Session } from '../browser/devtools.ts';
import type { Events } from '../browser/protocol.ts';
import { frameAddressOf } from '../../../foundation/frames/contentFrames.ts';
import { followFrames } from '../pages/frames.ts';
import { loadableAddress, readAddress } from './addresses.ts';
import { mayAsk } from './whoMayAsk.ts';

const schemes = new Set(['tamb-canvas', 'tamb-media']);
const id = 'a'.repeat(24);
const canvas = frameAddressOf('tamb-canvas://one', id);
const media = 'tamb-media://image/photo';
const app = 'https://app.tamb.invalid/index.html';
const stranger = 'https://elsewhere.example/';

/** A page with one frame, which shows these documents one after the other. */
function frameAfter(documents: string[], parentFrameId = 'top') {
  const listeners: Partial<Record<keyof Events, (event: never) => void>> = {};
  const on = (name: keyof Events, fn: (event: never) => void) => void (listeners[name] = fn);
  const frames = followFrames({ on } as unknown as Session, 'top');
  listeners['Page.frameAttached']?.({ frameId: 'frame', parentFrameId } as never);
  const asks = (url: string, isDocument: boolean) => {
    const address = readAddress(url, schemes);
    if (isDocument)
      frames.settle(
        'frame',
        url,
        address.kind === 'content' ? { kind: 'content', url } : { kind: 'outside' },
      );
    return mayAsk({ holder: frames.holderOf('frame'), url, isDocument }, address);
  };
  for (const url of documents) asks(url, true);
  return asks;
}

const cases: [string, documents: string[], url: string, isDocument: boolean, isAnswered: boolean][] = [
  ['a new frame may show a canvas', [], canvas, true, true],
  ['a new frame may not show the app itself', [], app, true, false],
  ['an empty frame can’t load the app’s media', [], media, false, false],
  ['a canvas may load anew', [canvas], canvas, true, true],
  ['a canvas can’t read its own document', [canvas], canvas, false, false],
  ['a canvas can’t turn into another canvas', [canvas], frameAddressOf('tamb-canvas://two', id), true, false],
  ['a canvas can’t load the app’s media', [canvas], media, false, false],
  ['a canvas can’t read anything from the app', [canvas], app, false, false],
  ['a foreign page can’t read a canvas', [stranger], canvas, false, false],
  ['a foreign page can’t turn its frame into a canvas', [stranger], canvas, true, false],
  ['a frame that left a canvas for a foreign page can’t go back', [canvas, stranger], canvas, true, false],
];

test.each(cases)('%s', (_, documents, url, isDocument, isAnswered) => {
  expect(frameAfter(documents)(url, isDocument)).toBe(isAnswered);
});

test('a frame inside a frame gets nothing', () => {
  expect(frameAfter([], 'other')(canvas, true)).toBe(false);
});

test.each(['tamb-media://one/two?three=4', 'tamb-media:///Key', 'tamb-media://Agent%20A/'])(
  '%s is read back from its loadable form',
  (url) => expect(readAddress(loadableAddress(url), schemes)).toMatchObject({ url }),
);

test.each(['tamb-canvas://one/two?three=4', 'tamb-canvas:///Key', 'tamb-canvas://Agent%20A/'])(
  'only the address of its frame leads to %s',
  (url) => {
    expect(readAddress(frameAddressOf(url, id), schemes)).toMatchObject({ kind: 'content', url });
    expect(readAddress(url, schemes)).toEqual({ kind: 'elsewhere' });
    expect(readAddress(loadableAddress(url), schemes)).toEqual({ kind: 'elsewhere' });
  },
);
