import { CALL_AUDIO } from '../../../../../foundation/voice-call/realtimeWire.ts';

/** What was heard of an answer when it was cut off. */
export interface CutAnswer {
  itemId: string;
  playedMs: number;
  receivedMs: number;
}

export interface Speaker {
  /** What it plays, for the view that shows the voice. */
  readonly stream: MediaStream;
  readonly isSpeaking: boolean;
  play(itemId: string, samples: Int16Array): void;
  /** Silences it at once. Null when nothing was playing. */
  cut(): CutAnswer | null;
  close(): void;
}

/** Blocks that come late sound better with a little room before them. */
const LEAD_S = 0.02;

/** Plays the Bot's voice, block after block without a gap. */
export function openSpeaker(on: { started(): void; stopped(): void }): Speaker {
  const context = new AudioContext({ sampleRate: CALL_AUDIO.rate, latencyHint: 'interactive' });
  const keepRunning = () => {
    if (context.state !== 'running' && context.state !== 'closed') context.resume().catch(() => {});
  };
  context.addEventListener('statechange', keepRunning);
  keepRunning();
  const tap = context.createMediaStreamDestination();
  const output = new GainNode(context);
  output.connect(context.destination);
  output.connect(tap);

  /** Blocks that are playing, or will be. */
  const ahead = new Map<AudioBufferSourceNode, { startsAt: number; seconds: number }>();
  let item = { itemId: '', endedSeconds: 0, receivedSeconds: 0 };
  let nextAt = 0;

  return {
    stream: tap.stream,
    get isSpeaking() {
      return ahead.size > 0;
    },
    play(itemId, samples) {
      if (samples.length === 0 || context.state === 'closed') return;
      if (item.itemId !== itemId) item = { itemId, endedSeconds: 0, receivedSeconds: 0 };
      const buffer = new AudioBuffer({ length: samples.length, sampleRate: CALL_AUDIO.rate });
      buffer.copyToChannel(
        Float32Array.from(samples, (sample) => sample / 0x8000),
        0,
      );
      const source = new AudioBufferSourceNode(context, { buffer });
      source.connect(output);
      const startsAt = Math.max(nextAt, context.currentTime + LEAD_S);
      nextAt = startsAt + buffer.duration;
      item.receivedSeconds += buffer.duration;
      const isFirst = ahead.size === 0;
      ahead.set(source, { startsAt, seconds: buffer.duration });
      const owner = item;
      source.addEventListener('ended', () => {
        if (!ahead.delete(source)) return;
        owner.endedSeconds += buffer.duration;
        if (ahead.size === 0) on.stopped();
      });
      source.start(startsAt);
      if (isFirst) on.started();
    },
    cut() {
      if (ahead.size === 0) return null;
      const now = context.currentTime;
      let seconds = item.endedSeconds;
      for (const [source, block] of ahead) {
        seconds += Math.min(block.seconds, Math.max(0, now - block.startsAt));
        source.stop();
        source.disconnect();
      }
      ahead.clear();
      nextAt = 0;
      on.stopped();
      return {
        itemId: item.itemId,
        playedMs: Math.round(seconds * 1000),
        receivedMs: Math.round(item.receivedSeconds * 1000),
      };
    },
    close() {
      context.removeEventListener('statechange', keepRunning);
      ahead.clear();
      if (context.state !== 'closed') void context.close();
    },
  };
}
