import { expect, test } from 'vitest';
import { createManualClock } from '../../../../foundation/timing/testing/manualClock.ts';
import { registryOver } from '../../testing/storedTexts.ts';
import { createHeardWords } from './heardWords.ts';

test('a killed process leaves the words that it has heard, and one that has delivered them leaves none', async () => {
  const stored = new Map<string, string>();
  const start = async () => {
    const clock = createManualClock();
    const words = createHeardWords({ registry: registryOver(stored), clock });
    const left = await words.restore('ada');
    return { clock, words, left };
  };
  const first = await start();
  for (const text of ['Bring', 'Bring the dog']) first.words.note({ slotKey: 'bot', text });
  await first.clock.advance(500);
  first.words.note({ slotKey: 'bot', text: 'Bring the dog home' });
  first.words.commitAtOnce();

  const second = await start();
  expect(second.left).toEqual({ slotKey: 'bot', text: 'Bring the dog home' });
  second.words.forget();
  await second.clock.advance(500);
  expect((await start()).left).toBeNull();
});
