import { expect, test } from 'vitest';
import { createAudioLevelMeter, type MeterState } from './audioLevelMeter.ts';
import { scrollLevelHistory } from './levelHistory.ts';

/** From a microphone that hears nothing above 8 kHz. */
const frame = (loudness: number, deltaMs = 100) => ({
  bins: new Uint8Array(128).fill(loudness, 0, 43),
  sampleRate: 48_000,
  numBars: 3,
  sensitivity: 1,
  noiseFloor: 'adaptive' as const,
  deltaMs,
});

test('a steady noise fades from the bars, and a voice above it shows', () => {
  let meter: MeterState | null = null;
  for (let second = 0; second < 12; second++) meter = createAudioLevelMeter(meter, frame(60, 1000));
  expect(Math.max(...meter!.levels)).toBeLessThan(0.05);
  expect(Math.min(...createAudioLevelMeter(meter, frame(200)).levels)).toBeGreaterThan(0.5);
});

const slots = { level: 0.9, slotCount: 4, slotWidth: 5, speed: 10, silence: 0.1 };

test.each([
  ['pads the front with silence', null, 0, [0.1, 0.1, 0.1, 0.9], 0],
  ['keeps a part of a slot', { levels: [1, 2, 3, 4], offset: 1 }, 300, [1, 2, 3, 0.9], 4],
  ['moves on by whole slots', { levels: [1, 2, 3, 4], offset: 1 }, 1000, [3, 4, 0.9, 0.9], 1],
  ['forgets all after a long pause', { levels: [1, 2, 3, 4], offset: 0 }, 60_000, [0.9, 0.9, 0.9, 0.9], 0],
])('a level history %s', (_, previous, deltaMs, levels, offset) => {
  expect(scrollLevelHistory(previous, { ...slots, deltaMs })).toEqual({ levels, offset });
});
