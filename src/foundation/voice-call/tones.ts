export interface ToneSegment {
  durationMs: number;
  frequencyHz: number;
  gain?: number;
}

const NAMED_TONES = {
  connected: [
    { durationMs: 90, frequencyHz: 523.25 },
    { durationMs: 160, frequencyHz: 783.99 },
  ],
  ended: [
    { durationMs: 90, frequencyHz: 587.33 },
    { durationMs: 180, frequencyHz: 392 },
  ],
  reconnecting: [{ durationMs: 140, frequencyHz: 440, gain: 0.1 }],
} satisfies Record<string, readonly ToneSegment[]>;

export type ToneName = keyof typeof NAMED_TONES;

const ATTACK_MS = 6;
const DEFAULT_GAIN = 0.16;

const samplesIn = (durationMs: number, sampleRate: number) =>
  Math.max(1, Math.round((durationMs * sampleRate) / 1000));

/** Short sounds that fade out by themselves. */
export function synthesizeTone(tone: ToneName | readonly ToneSegment[], sampleRate: number): Float32Array {
  const segments: readonly ToneSegment[] = typeof tone === 'string' ? NAMED_TONES[tone] : tone;
  const ramp = samplesIn(ATTACK_MS, sampleRate);
  const lengths = segments.map(({ durationMs }) => samplesIn(durationMs, sampleRate));
  const samples = new Float32Array(lengths.reduce((sum, length) => sum + length, 0));
  let start = 0;
  for (const [at, { frequencyHz, gain = DEFAULT_GAIN }] of segments.entries()) {
    const length = lengths[at]!;
    for (let i = 0; i < length; i++) {
      const loudness = gain * Math.min(1, i / ramp) * (1 - i / length) ** 2;
      samples[start + i] = loudness * Math.sin((2 * Math.PI * frequencyHz * i) / sampleRate);
    }
    start += length;
  }
  return samples;
}
