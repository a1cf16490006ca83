export interface SoundCapture {
  /** Leaves the stream as it is. */
  stop(): void;
}

export interface CaptureFormat {
  sampleRate: number;
  /** Samples in each block: a power of two from 256 to 16384. */
  blockSize: number;
}

/** Gives what a microphone hears, as 16-bit samples of one channel. Whoever opened the stream closes it. */
export function captureMicrophonePcm16(
  stream: MediaStream,
  { sampleRate, blockSize }: CaptureFormat,
  onBlock: (samples: Int16Array<ArrayBuffer>) => void,
): SoundCapture {
  const context = new AudioContext({ sampleRate });
  // The system may suspend a context, for another call or a new sound card.
  const keepRunning = () => {
    if (context.state !== 'running' && context.state !== 'closed') context.resume().catch(() => {});
  };
  context.addEventListener('statechange', keepRunning);
  keepRunning();
  const source = context.createMediaStreamSource(stream);
  // Worklets would need a script of their own, and spare the page nothing: each block comes here all the same.
  const processor = context.createScriptProcessor(blockSize, 1, 1);
  processor.addEventListener('audioprocess', ({ inputBuffer }) =>
    onBlock(Int16Array.from(inputBuffer.getChannelData(0), pcm16Of)),
  );
  // A processor runs only while it leads somewhere.
  const silence = new GainNode(context, { gain: 0 });
  source.connect(processor).connect(silence).connect(context.destination);
  return {
    stop() {
      context.removeEventListener('statechange', keepRunning);
      source.disconnect();
      processor.disconnect();
      if (context.state !== 'closed') void context.close();
    },
  };
}

const pcm16Of = (sample: number): number => Math.round(Math.max(-1, Math.min(1, sample)) * 0x7fff);
