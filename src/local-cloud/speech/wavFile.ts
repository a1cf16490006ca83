/** One channel of 16-bit samples. */
export interface Sound {
  samples: Int16Array;
  sampleRate: number;
}

const HEADER = 'RIFF----WAVEfmt --------------------data----';

export function wavOf({ samples, sampleRate }: Sound): Buffer {
  const header = Buffer.from(HEADER);
  header.writeUInt32LE(36 + samples.byteLength, 4);
  const format = [16, 0x1_0001, sampleRate, sampleRate * 2, 0x10_0002];
  for (const [index, value] of format.entries()) header.writeUInt32LE(value, 16 + index * 4);
  header.writeUInt32LE(samples.byteLength, 40);
  return Buffer.concat([header, Buffer.from(samples.buffer, samples.byteOffset, samples.byteLength)]);
}

/**
 * Reads files with the short header above. It ignores the length there, which isn't known yet when a file is written
 * during speech.
 */
export function soundOf(wav: Buffer): Sound {
  const bytes = Uint8Array.from(wav.subarray(HEADER.length));
  return {
    samples: new Int16Array(bytes.buffer, 0, bytes.length >> 1),
    sampleRate: wav.readUInt32LE(24),
  };
}
