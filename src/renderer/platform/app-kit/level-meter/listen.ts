import { pageAudio } from '../../audio/contextLeases.ts';
import type { Spectrum } from './audioLevelMeter.ts';

/** Reads the spectrum of a stream in each frame, until the returned function is called. */
export function listen(
  stream: MediaStream,
  onFrame: (spectrum: Spectrum, deltaMs: number) => void,
): () => void {
  const { context, release } = pageAudio.acquire();
  const source = context.createMediaStreamSource(stream);
  const analyser = context.createAnalyser();
  analyser.fftSize = 1024;
  analyser.smoothingTimeConstant = 0.5;
  source.connect(analyser);
  const bins = new Uint8Array(analyser.frequencyBinCount);

  let lastMs = performance.now();
  let frame = requestAnimationFrame(function read(nowMs) {
    analyser.getByteFrequencyData(bins);
    onFrame({ bins, sampleRate: context.sampleRate }, nowMs - lastMs);
    lastMs = nowMs;
    frame = requestAnimationFrame(read);
  });
  return () => {
    cancelAnimationFrame(frame);
    source.disconnect();
    release();
  };
}
