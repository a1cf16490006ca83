import { synthesizeTone, type ToneName } from '../../../../../foundation/voice-call/tones.ts';
import { pageAudio } from '../../../../platform/audio/contextLeases.ts';

/** Plays a short sound of the line, which goes on even if the line closes. */
export function playTone(name: ToneName): void {
  const { context, release } = pageAudio.acquire();
  const samples = synthesizeTone(name, context.sampleRate);
  const buffer = new AudioBuffer({ length: samples.length, sampleRate: context.sampleRate });
  buffer.getChannelData(0).set(samples);
  const source = new AudioBufferSourceNode(context, { buffer });
  source.connect(context.destination);
  source.addEventListener('ended', release);
  source.start();
}
