import { afterEach, expect, test, vi } from 'vitest';
import type { CardPhotoRead } from '../../../contracts/host/cardPhotos.ts';
import { installEdgeFailureLog } from '../../../foundation/errors/edgeFailures.ts';
import { createCardImageScreen } from './imageScreen.ts';
import { type CardPhotoReader, withOnDeviceCardPhotoReading } from './onDeviceReader.ts';
import { loadTextRecognition, type OnDeviceDeps } from './textRecognition.ts';

const CARD = [[{ text: '4242 4242 4242 4242' }]];
const recognising = (answer: () => Promise<unknown>): Partial<OnDeviceDeps> => ({
  loadNative: () => ({ kind: 'loaded', native: { recognize_text_async: answer } }),
});
const quotingFailure = () => Promise.reject(new Error('4242 4242 4242 4242'));
const newPhoto = () => ({ image: Uint8Array.of(7), mimeType: 'image/png' });

function onMac(facts: Partial<OnDeviceDeps>) {
  const deps = {
    platform: 'darwin',
    isOnDeviceEnabled: async () => true,
    ...recognising(async () => CARD),
    ...facts,
  } as OnDeviceDeps;
  const backend: CardPhotoReader = { readCardPhoto: async () => ({ outcome: 'refused' }) };
  return { ...withOnDeviceCardPhotoReading(backend, deps), ...createCardImageScreen(deps) };
}

afterEach(() => installEdgeFailureLog(null));

// Only the backend answers "refused".
test.each<[string, Partial<OnDeviceDeps>, CardPhotoRead['outcome'], string]>([
  ['a card', {}, 'read', 'card'],
  ['no card', recognising(async () => [[{ text: 'hello' }]]), 'not_found', 'not_card'],
  ['an unreadable image', recognising(async () => null), 'invalid_photo', 'unknown'],
  ['an answer of another shape', recognising(async () => [['4242']]), 'unavailable', 'unknown'],
  ['no module', { loadNative: () => loadTextRecognition('darwin') }, 'unavailable', 'unknown'],
  ['the gate off', { isOnDeviceEnabled: async () => false }, 'refused', 'unknown'],
  ['a gate that fails', { isOnDeviceEnabled: quotingFailure }, 'refused', 'unknown'],
  ['Linux', { platform: 'linux' }, 'refused', 'unknown'],
])('reading a card photo gives “$2”: %s', async (_, facts, outcome, verdict) => {
  const logged: unknown[] = [];
  installEdgeFailureLog(() => {});
  installEdgeFailureLog(({ error }) => error && logged.push(error));
  const { readCardPhoto, screen } = onMac(facts);
  const [front, back, screened] = [newPhoto(), newPhoto(), newPhoto()];
  expect((await readCardPhoto({ photos: [front, back] }, new AbortController().signal)).outcome).toBe(
    outcome,
  );
  expect((await screen(screened)).outcome).toBe(verdict);
  const left = outcome === 'refused' ? 7 : 0;
  expect([front.image[0], back.image[0], screened.image[0], logged]).toEqual([left, left, 0, []]);
});

test.each(['gate', 'recognition'])(
  'a read that is cancelled during its %s leaves no image data in memory',
  async (stage) => {
    const hang = vi.fn(() => new Promise<never>(() => {}));
    const { readCardPhoto } = onMac(stage === 'gate' ? { isOnDeviceEnabled: hang } : recognising(hang));
    const photos = [newPhoto(), newPhoto()];
    const cancel = new AbortController();
    const read = readCardPhoto({ photos }, cancel.signal);
    await vi.waitFor(() => expect(hang).toHaveBeenCalledOnce());
    expect(photos.map(({ image }) => image[0])).toEqual([stage === 'gate' ? 7 : 0, 7]);
    cancel.abort();
    await expect(read).rejects.toMatchObject({ name: 'AbortError' });
    expect(photos.map(({ image }) => image[0])).toEqual([0, 0]);
  },
);
