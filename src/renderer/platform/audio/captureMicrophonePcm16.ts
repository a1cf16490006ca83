import { captureError } from '../errorReports.ts';
import pcmBlocksUrl from './pcmBlocks.worklet.ts?worker&url';

export interface SoundCapture {
  /** Leaves the stream as it is. */
  stop(): void;
}

export interface CaptureFormat {
  sampleRate: number;
  /** Samples in each block. */
  blockSize: number;
}

/** Gives what a microphone hears, as 16-bit samples of one channel. Whoever opened the stream closes it. */
export function captureMicrophonePcm16(
  stream: MediaStream,
  { sampleRate, blockSize }: CaptureFormat,
  onBlock: (samples: Int16Array<ArrayBuffer>) => void,
): SoundCapture {
  const context = new AudioContext({ sampleRate });
  let isStopped = false;
  // The system may suspend a context, for another call or a new sound card.
  const keepRunning = () => {
    if (context.state !== 'running' && context.state !== 'closed') context.resume().catch(() => {});
  };
  context.addEventListener('statechange', keepRunning);
  keepRunning();
  const source = context.createMediaStreamSource(stream);
  const start = async () => {
    await context.audioWorklet.addModule(pcmBlocksUrl);
    if (isStopped) return;
    // A script processor would lose what is said while the page is busy, and repeat what came before.
    const blocks = new AudioWorkletNode(context, 'pcm-blocks', {
      numberOfOutputs: 0,
      channelCount: 1,
      channelCountMode: 'explicit',
      processorOptions: { blockSize },
    });
    blocks.port.onmessage = ({ data }: MessageEvent<Int16Array<ArrayBuffer>>) => {
      if (!isStopped) onBlock(data);
    };
    source.connect(blocks);
  };
  start().catch((error: unknown) => {
    if (!isStopped) captureError(error, { area: 'microphone-capture' });
  });
  return {
    stop() {
      isStopped = true;
      context.removeEventListener('statechange', keepRunning);
      source.disconnect();
      if (context.state !== 'closed') void context.close();
    },
  };
}
