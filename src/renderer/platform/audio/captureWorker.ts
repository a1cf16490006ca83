import { createResampler } from './resampler.ts';

export interface CaptureFormat {
  sampleRate: number;
  /** Samples in each block. The last one may have fewer. */
  blockSize: number;
}

/** The first message. A second one, of any content, ends the capture. */
export interface CaptureRequest extends CaptureFormat {
  sound: ReadableStream<AudioData>;
}

/** Null once all has come. */
export type CaptureReply = Int16Array<ArrayBuffer> | null;

/** The time that sound takes from the mouth to here. What was said just before the end is still on its way. */
const LAST_WORDS_US = 100_000;

let leftUs = Number.POSITIVE_INFINITY;

async function capture({ sound, sampleRate, blockSize }: CaptureRequest) {
  const reader = sound.getReader();
  let block = new Int16Array(blockSize);
  let length = 0;
  let recordedRate = sampleRate;
  let resample = createResampler(recordedRate, sampleRate);
  while (leftUs > 0) {
    const { value: piece } = await reader.read();
    if (!piece) break;
    leftUs -= piece.duration;
    if (piece.sampleRate !== recordedRate) {
      recordedRate = piece.sampleRate;
      resample = createResampler(recordedRate, sampleRate);
    }
    for (const sample of resample(monoOf(piece))) {
      block[length++] = Math.round(Math.max(-1, Math.min(1, sample)) * 0x7fff);
      if (length < blockSize) continue;
      reply(block);
      block = new Int16Array(blockSize);
      length = 0;
    }
    piece.close();
  }
  if (length > 0) reply(block.slice(0, length));
  reply(null);
}

function monoOf(piece: AudioData): Float32Array {
  const { numberOfChannels, numberOfFrames } = piece;
  const mono = new Float32Array(numberOfFrames);
  const channel = new Float32Array(numberOfFrames);
  for (let planeIndex = 0; planeIndex < numberOfChannels; planeIndex++) {
    piece.copyTo(channel, { planeIndex, format: 'f32-planar' });
    for (const [index, sample] of channel.entries()) mono[index]! += sample / numberOfChannels;
  }
  return mono;
}

const reply = (data: CaptureReply) => postMessage(data);

addEventListener('message', ({ data }: MessageEvent<CaptureRequest | 'stop'>) => {
  if (data === 'stop') leftUs = LAST_WORDS_US;
  else void capture(data);
});
