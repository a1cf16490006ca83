import { expect, test } from 'vitest';
import { createResampler } from './resampler.ts';

const tone = (hertz: number, rate: number) =>
  Float32Array.from({ length: rate }, (_, index) => Math.sin((2 * Math.PI * hertz * index) / rate));

/** Resamples in pieces of 10 ms, as they come from a microphone. */
function resample(sound: Float32Array, from: number, to: number): number[] {
  const next = createResampler(from, to);
  const pieces = Array.from({ length: 100 }, (_, index) =>
    sound.slice((index * from) / 100, ((index + 1) * from) / 100),
  );
  return pieces.flatMap((piece) => [...next(piece)]);
}

test.each([
  [48_000, 24_000],
  [48_000, 16_000],
  [44_100, 24_000],
  [44_100, 16_000],
  [16_000, 24_000],
  [16_000, 16_000],
  [8_000, 24_000],
])('a tone recorded at %i Hz is the same tone at %i Hz, without a seam', (from, to) => {
  const output = resample(tone(1000, from), from, to);
  expect(output.length).toBeGreaterThan(to * 0.99);
  const expected = tone(1000, to);
  // The first and last samples lack a part of their surroundings.
  const errors = output.map((sample, index) => Math.abs(sample - expected[index]!)).slice(to / 100);
  expect(Math.max(...errors)).toBeLessThan(0.01);
});

test('tones too high for the new rate are removed instead of turning into other tones', () => {
  const output = resample(tone(11_000, 48_000), 48_000, 16_000).slice(160);
  expect(Math.max(...output.map(Math.abs))).toBeLessThan(0.01);
});
