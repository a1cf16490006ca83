import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { captureError } from '../errorReports.ts';
import type { CaptureFormat, CaptureReply, CaptureRequest } from './captureWorker.ts';
// The worker is part of this script, so that it can't fail to load while somebody speaks.
import CaptureWorker from './captureWorker.ts?worker&inline';

/** Gives a track's sound as it was recorded. The DOM types leave it out. */
declare class MediaStreamTrackProcessor {
  constructor(options: { track: MediaStreamTrack; maxBufferSize: number });
  readonly readable: ReadableStream<AudioData>;
}

export interface SoundCapture {
  /**
   * Resolves once everything that was said until now has arrived, or the stream is closed. Leaves the stream as it is.
   */
  stop(): Promise<void>;
}

/** Pieces of 10 ms that wait for the worker: half a minute. */
const LONGEST_QUEUE = 3000;

/** After this time, a microphone that gives nothing more has no last words either. */
const lastWords = createDelayPolicy({ name: 'microphone-last-words', delayMs: 1000 });

/**
 * Listens to a microphone without playing it, and gives its sound in blocks. A worker reads the track itself. An audio
 * context would follow the clock of the loudspeakers, and lose sound or put in silence whenever they are late; and the
 * page is often busy for longer than a block lasts.
 */
export function captureMicrophonePcm16(
  stream: MediaStream,
  format: CaptureFormat,
  onBlock: (samples: Int16Array<ArrayBuffer>) => void,
): SoundCapture {
  const track = stream.getAudioTracks()[0]!;
  const { readable: sound } = new MediaStreamTrackProcessor({ track, maxBufferSize: LONGEST_QUEUE });
  const worker = new CaptureWorker();
  const { promise: ended, resolve } = Promise.withResolvers<void>();
  const end = () => {
    worker.terminate();
    resolve();
  };
  worker.addEventListener('message', ({ data }: MessageEvent<CaptureReply>) =>
    data ? onBlock(data) : end(),
  );
  worker.addEventListener('error', ({ message }) => {
    captureError(new Error(message), { area: 'microphone-capture' });
    end();
  });
  const request: CaptureRequest = { ...format, sound };
  worker.postMessage(request, [sound]);
  return {
    async stop() {
      worker.postMessage('stop');
      const waiting = lastWords.arm(end);
      await ended;
      waiting.dispose();
    },
  };
}
