import { wavOf } from '../../speech/wavFile.ts';

const SAMPLE_RATE = 16_000;
const NOTE_SAMPLES = SAMPLE_RATE / 2;
/** In semitones above the A of 440 Hz. */
const NOTES = [3, 7, 10, 15, 10, 7, 5, 8, 12, 10, 7, 3];

/** Six seconds of chimes, as WAV: one channel, 16 bits. */
export function makeTune(): Buffer {
  const samples = Int16Array.from({ length: NOTES.length * NOTE_SAMPLES }, (_, index) => {
    const seconds = (index % NOTE_SAMPLES) / SAMPLE_RATE;
    const hertz = 440 * 2 ** ((NOTES[Math.floor(index / NOTE_SAMPLES)] ?? 0) / 12);
    return 6000 * Math.exp(-9 * seconds) * Math.sin(2 * Math.PI * hertz * seconds);
  });
  return wavOf({ samples, sampleRate: SAMPLE_RATE });
}
