import { expect, onTestFinished, test, vi } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { createPaletteWish } from './paletteWishes.ts';

test('keys typed for the search don’t reach the chat, even those arriving after the window’s blur', async () => {
  const told: unknown[] = [];
  const mainWindow = new BroadcastChannel('palette-wishes');
  mainWindow.addEventListener('message', ({ data }) => void told.push(data));
  const wish = createPaletteWish({ desktop: { focusWindow: async () => {} }, clock: createManualClock() });
  const composer = document.body.appendChild(document.createElement('input'));
  const written: string[] = [];
  composer.addEventListener('keydown', ({ key }) => void written.push(key));
  onTestFinished(() => {
    mainWindow.close();
    wish.dispose();
    composer.remove();
  });
  const press = (key: string) => composer.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));

  wish.make();
  for (const key of 'ca') press(key);
  dispatchEvent(new Event('blur'));
  for (const key of ['b', 'Enter']) press(key);
  await vi.waitUntil(() => told.at(-1) === 'cab');
  expect(written).toEqual([]);

  dispatchEvent(new Event('focus'));
  press('d');
  expect(written).toEqual(['d']);
});
