import { expect, test, vi } from 'vitest';
import { createManualClock } from '../../../../foundation/timing/testing/manualClock.ts';
import { registryOver } from '../../testing/storedTexts.ts';
import type { DesktopClient } from '../../transport/desktopClient.ts';
import type { VoiceFloor } from '../voiceFloor.ts';
import { createDictation } from './dictationStore.ts';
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

test.each([
  ['though it has the same word anyway', 'Can we bring the dog?', 'Can we bring the dog? bring'],
  [
    'unless they came into it at the last moment',
    'bring: can we bring the dog?',
    'bring: can we bring the dog?',
  ],
])('dictated words that were left come into the draft at the next start, %s', async (_, draft, whole) => {
  const stored = new Map<string, string>();
  const parts = { registry: registryOver(stored), clock: createManualClock() };
  const before = createHeardWords(parts);
  await before.restore('ada');
  before.note({ slotKey: 'bot', text: 'bring', timesWritten: 1 });
  before.commitAtOnce();
  await vi.waitFor(() => expect(stored.size).toBe(1));

  const dictation = createDictation({
    ...parts,
    desktop: { popoutAgentId: null } as DesktopClient,
    floor: {} as VoiceFloor,
    readInputDeviceId: () => null,
  });
  let prompt = draft;
  dictation.writeTo({
    begin() {},
    show() {},
    end() {},
    deliver: (_slotKey, text) => void (prompt += ` ${text}`),
    countIn: (_slotKey, text) => prompt.split(text).length - 1,
  });
  await dictation.restore('ada');
  dictation.connect();
  expect(prompt).toBe(whole);
});
