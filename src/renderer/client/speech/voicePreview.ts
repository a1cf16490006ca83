import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { createStaleGuard } from '../../../foundation/tasks/staleGuard.ts';
import { captureError } from '../../platform/errorReports.ts';
import type { DesktopClient } from '../transport/desktopClient.ts';
import { createSpeechAudioPlayer, type SpeechAudioPlayer } from '../transport/speechAudio.ts';
import type { VoiceFloor } from './voiceFloor.ts';

export interface VoicePreviewState {
  playingVoiceId: string | null;
  loadingVoiceId: string | null;
}

/** Lets the user hear a voice before a Bot gets it. */
export interface VoicePreviewPlayer {
  snapshots: CellView<VoicePreviewState>;
  /** A second press on the voice that plays or loads stops it. */
  toggle(voiceId: string, rate: number): void;
  /** Also while a preview plays. */
  setSpeed(rate: number): void;
  stop(): void;
  dispose(): void;
}

const GREETINGS = [
  'Hello! This is how I sound. Shall we get started?',
  'Good to hear from you. What’s on your mind today?',
  'Hi there. I’ve had a look at your week, and it’s going to be a good one.',
  'Nice to meet you. Ask me anything, and I’ll see what I can do.',
];
const IDLE: VoicePreviewState = { playingVoiceId: null, loadingVoiceId: null };

export function createVoicePreviewPlayer(deps: {
  desktop: Pick<DesktopClient, 'synthesizeSpeech'>;
  floor: VoiceFloor;
  random?: () => number;
  createAudio?: () => SpeechAudioPlayer;
}): VoicePreviewPlayer {
  const { desktop, floor, random = Math.random, createAudio = createSpeechAudioPlayer } = deps;
  const snapshots = createCell(IDLE, { name: 'voice-preview' });
  const requests = createStaleGuard();
  /** By voice and greeting. */
  const clips = new Map<string, Promise<string>>();
  let audio: SpeechAudioPlayer | null = null;
  let greeting = -1;
  /** The speed as set now, which may have changed since the press. */
  let speed = 1;
  let leaveFloor: (() => void) | null = null;
  let stopListening = () => {};

  const idle = () => {
    leaveFloor?.();
    leaveFloor = null;
    snapshots.set(IDLE);
  };
  const stop = () => {
    requests.invalidate();
    audio?.stop();
    idle();
  };
  const audioInUse = () => {
    if (audio) return audio;
    audio = createAudio();
    stopListening = audio.onEnded.subscribe(() => {
      if (snapshots.get().playingVoiceId !== null) idle();
    });
    return audio;
  };
  /** Never the same greeting twice running. */
  const nextGreeting = () => {
    const others = GREETINGS.length - (greeting < 0 ? 0 : 1);
    const drawn = Math.floor(random() * others);
    greeting = greeting >= 0 && drawn >= greeting ? drawn + 1 : drawn;
    return GREETINGS[greeting] ?? '';
  };
  const clipOf = (voiceId: string, text: string) => {
    const key = `${voiceId}/${text}`;
    const known = clips.get(key);
    if (known) return known;
    const clip = desktop
      .synthesizeSpeech({ text, ...(voiceId && { voiceId }) })
      .then(({ audioBase64, mimeType }) => `data:${mimeType};base64,${audioBase64}`);
    clips.set(key, clip);
    clip.catch(() => clips.delete(key));
    return clip;
  };

  const play = async (voiceId: string) => {
    stop();
    const isStale = requests.supersede();
    // Null during a call, when the caller may try another voice for the Bot on the line.
    leaveFloor = floor.take('reading-aloud', stop);
    const player = audioInUse();
    snapshots.set({ playingVoiceId: null, loadingVoiceId: voiceId });
    try {
      await player.prepare();
      const clip = await clipOf(voiceId, nextGreeting());
      if (isStale()) return;
      player.setPlaybackRate(speed);
      snapshots.set({ playingVoiceId: voiceId, loadingVoiceId: null });
      await player.play(clip);
    } catch (error) {
      if (isStale()) return;
      captureError(error, { area: 'voice-preview', level: 'warning' });
      idle();
    }
  };

  return {
    snapshots,
    toggle(voiceId, rate) {
      const { playingVoiceId, loadingVoiceId } = snapshots.get();
      if (playingVoiceId === voiceId || loadingVoiceId === voiceId) stop();
      else {
        speed = rate;
        void play(voiceId);
      }
    },
    setSpeed(rate) {
      speed = rate;
      audio?.setPlaybackRate(rate);
    },
    stop,
    dispose() {
      stop();
      stopListening();
      clips.clear();
    },
  };
}
