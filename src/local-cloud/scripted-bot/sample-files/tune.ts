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
  const header = Buffer.from('RIFF----WAVEfmt --------------------data----');
  header.writeUInt32LE(36 + samples.byteLength, 4);
  const format = [16, 0x1_0001, SAMPLE_RATE, SAMPLE_RATE * 2, 0x10_0002];
  for (const [index, value] of format.entries()) header.writeUInt32LE(value, 16 + index * 4);
  header.writeUInt32LE(samples.byteLength, 40);
  return Buffer.concat([header, Buffer.from(samples.buffer)]);
}
