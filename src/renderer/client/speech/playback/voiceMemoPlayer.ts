import type { SynthesizedSpeech } from '../../../../contracts/host/methods/speech.ts';
import type { Clock } from '../../../../foundation/clock.ts';
import type { Cell, CellView } from '../../../../foundation/resources/cell.ts';
import { createPollingPolicy } from '../../../../foundation/timing/polling.ts';
import type { PollingRun } from '../../../../foundation/timing/pollingRun.ts';
import { captureError } from '../../../platform/errorReports.ts';
import type { DesktopClient } from '../../transport/desktopClient.ts';
import { dataUrlToBlobUrl, type LoadableUrl } from '../../transport/dataUrls.ts';
import type { VoiceFloor } from '../voiceFloor.ts';
import type { MemoAttempt, MemoOutcome, MemoTelemetry } from './memoTelemetry.ts';
import {
  memoKeyOf,
  type Playback,
  type ReadAloudRequest,
  type VoiceMemoPlayer,
  type WarmupStates,
} from './readAloud.ts';
import {
  locateSegmentPosition,
  type SpokenSegment,
  splitReadAloudSegments,
  totalDurationMs,
} from './segments.ts';
import { createSpokenClips } from './spokenClips.ts';

interface Play {
  request: ReadAloudRequest;
  memoKey: string;
  segments: SpokenSegment[];
  /** The piece that is loaded or awaited. */
  index: number;
  /** Where it is to begin. */
  offsetMs: number;
  /** False while the service is still speaking the piece. */
  isLoaded: boolean;
  isPaused: boolean;
  attempt: MemoAttempt;
  listenedMs: number;
  leaveFloor(): void;
}

const FOLLOW_EVERY_MS = 80;

/**
 * Each text is spoken in pieces, and one audio element plays them in turn. While one plays, the next is spoken. Whatever
 * arrives for a play that has ended since only fills the cache.
 */
export function createVoiceMemoPlayer(deps: {
  desktop: Pick<DesktopClient, 'synthesizeSpeech'>;
  clock: Clock;
  floor: VoiceFloor;
  rate: CellView<number>;
  telemetry: MemoTelemetry;
  snapshots: Cell<Playback | null>;
  warmup: Cell<WarmupStates>;
  createAudio?: () => HTMLAudioElement;
}): VoiceMemoPlayer {
  const { clock, floor, rate, telemetry, snapshots, warmup } = deps;
  const clips = createSpokenClips(deps.desktop);
  const following = createPollingPolicy({
    name: 'read-aloud-position',
    intervalMs: FOLLOW_EVERY_MS,
    leading: false,
    clock,
  });
  let isDisposed = false;
  let current: Play | null = null;
  let audio: HTMLAudioElement | null = null;
  let loaded: LoadableUrl | null = null;
  let follower: PollingRun | null = null;

  const textOf = ({ request }: Play, { start, end }: SpokenSegment) => request.text.slice(start, end);
  const isSounding = (play: Play) => play.isLoaded && !play.isPaused;
  const positionOf = (play: Play) => {
    const played = totalDurationMs(play.segments.slice(0, play.index));
    return played + (play.isLoaded && audio ? audio.currentTime * 1000 : play.offsetMs);
  };
  const publish = (play: Play) => {
    if (play !== current) return;
    const positionMs = positionOf(play);
    const waits = play.isPaused ? 'paused' : 'preparing';
    snapshots.set({
      memoKey: play.memoKey,
      status: isSounding(play) ? 'playing' : waits,
      positionMs,
      durationMs: Math.max(positionMs, totalDurationMs(play.segments)),
      segments: play.segments,
    });
  };
  const follow = (play: Play) => {
    follower?.dispose();
    follower = null;
    if (!isSounding(play)) return;
    let before = positionOf(play);
    follower = following.start(async () => {
      const now = positionOf(play);
      play.listenedMs += Math.max(0, now - before);
      before = now;
      publish(play);
    });
  };
  const unload = () => {
    follower?.dispose();
    follower = null;
    audio?.pause();
    audio?.removeAttribute('src');
    loaded?.release?.();
    loaded = null;
  };

  const end = (outcome: MemoOutcome, status: 'idle' | 'failed' = 'idle') => {
    const play = current;
    if (!play) return;
    current = null;
    unload();
    play.attempt.ended(outcome, {
      listenedMs: play.listenedMs,
      audioMs: totalDurationMs(play.segments),
    });
    snapshots.set({
      memoKey: play.memoKey,
      status,
      positionMs: 0,
      durationMs: totalDurationMs(play.segments),
      segments: play.segments,
    });
    play.leaveFloor();
  };
  const fail = (play: Play, fault: 'synthesis' | 'playback', error: unknown) => {
    if (play !== current) return;
    captureError(error, { area: 'read-aloud', level: 'warning' });
    telemetry.fault(play.memoKey, fault);
    end('failed', 'failed');
  };

  const speedOf = ({ request }: Play) => rate.get() * request.voiceSpeed;
  const applyRate = (play: Play) => {
    if (!audio) return;
    // Loading a clip puts the rate back to the default one.
    audio.defaultPlaybackRate = speedOf(play);
    audio.playbackRate = speedOf(play);
  };
  const sound = (play: Play) => {
    follow(play);
    publish(play);
    if (!isSounding(play) || !audio) return;
    audio.play().then(
      () => play.attempt.heard(),
      (error: unknown) => {
        // A pause may overtake the start.
        if (error instanceof DOMException && error.name === 'AbortError') return;
        fail(play, 'playback', error);
      },
    );
  };
  const audioInUse = (): HTMLAudioElement => {
    if (audio) return audio;
    const element = deps.createAudio?.() ?? new Audio();
    element.addEventListener('ended', () => {
      // The user may have moved away from the end since.
      if (current?.isLoaded && element.ended) next(current);
    });
    element.addEventListener('durationchange', () => {
      const segment = current?.isLoaded && current.segments[current.index];
      if (!current || !segment || !Number.isFinite(element.duration) || element.duration === 0) return;
      current.segments = current.segments.with(current.index, {
        ...segment,
        durationMs: Math.round(element.duration * 1000),
      });
      publish(current);
    });
    element.addEventListener('error', () => {
      if (current?.isLoaded) fail(current, 'playback', element.error);
    });
    audio = element;
    return element;
  };
  const play = (own: Play, speech: SynthesizedSpeech) => {
    const element = audioInUse();
    loaded?.release?.();
    loaded = dataUrlToBlobUrl(`data:${speech.mimeType};base64,${speech.audioBase64}`);
    element.src = loaded.url;
    applyRate(own);
    element.currentTime = own.offsetMs / 1000;
    own.isLoaded = true;
    sound(own);
  };
  /** Gets the sound of a memo's beginning, for a play or because the answer has arrived. */
  const speakFirst = async (memoKey: string, text: string, voiceId: string | null) => {
    const note = (state: 'ready' | 'failed') => {
      if (!isDisposed) warmup.update((states) => new Map([...states, [memoKey, state]]));
    };
    try {
      const speech = await clips.get(text, voiceId);
      note('ready');
      return speech;
    } catch (error) {
      note('failed');
      throw error;
    }
  };
  const speak = async (own: Play, index: number): Promise<SynthesizedSpeech | null> => {
    const segment = own.segments[index];
    if (!segment) return null;
    const [text, { voiceId }] = [textOf(own, segment), own.request];
    const speech = await (index === 0 ? speakFirst(own.memoKey, text, voiceId) : clips.get(text, voiceId));
    const { charTimesMs } = speech;
    if (charTimesMs && !own.segments[index]?.charTimesMs)
      own.segments = own.segments.with(index, { ...segment, ...own.segments[index], charTimesMs });
    return speech;
  };
  const load = (own: Play, index: number, offsetMs: number) => {
    unload();
    Object.assign(own, { index, offsetMs, isLoaded: false });
    publish(own);
    speak(own, index).then(
      (speech) => {
        const isAwaited = own === current && own.index === index && !own.isLoaded;
        if (!speech || !isAwaited) return;
        play(own, speech);
        // A failure shows once this piece is needed.
        speak(own, index + 1).catch(() => {});
      },
      (error: unknown) => {
        if (own.index === index) fail(own, 'synthesis', error);
      },
    );
  };
  const next = (own: Play) => {
    if (own.index + 1 < own.segments.length) load(own, own.index + 1, 0);
    else end('completed');
  };

  const start = (request: ReadAloudRequest) => {
    const memoKey = memoKeyOf(request.agentId, request.entryId);
    const holder = floor.snapshots.get();
    if (holder === 'call' || holder === 'dictation')
      return telemetry.fault(memoKey, holder === 'call' ? 'call_active' : 'dictation_active');
    end('superseded');
    const { segments } = splitReadAloudSegments(request.text);
    const [first] = segments;
    if (!first) return telemetry.fault(memoKey, 'empty_text');
    const leaveFloor = floor.take('reading-aloud', () => end('preempted'));
    if (!leaveFloor) return;
    const warmth = { no: 'cold', coming: 'warming', yes: 'ready' } as const;
    const state = clips.has(request.text.slice(first.start, first.end), request.voiceId);
    current = {
      request,
      memoKey,
      segments,
      index: 0,
      offsetMs: 0,
      isLoaded: false,
      isPaused: false,
      attempt: telemetry.started(memoKey, warmth[state]),
      listenedMs: 0,
      leaveFloor,
    };
    load(current, 0, 0);
  };

  const stopFollowingRate = rate.subscribe(() => {
    if (current) applyRate(current);
  });
  return {
    snapshots,
    toggle(request) {
      const own = current;
      if (own?.memoKey !== memoKeyOf(request.agentId, request.entryId)) return start(request);
      own.isPaused = !own.isPaused;
      if (own.isPaused) audio?.pause();
      sound(own);
    },
    seek(positionMs) {
      const own = current;
      if (!own) return;
      own.attempt.sought();
      const { index, offsetMs } = locateSegmentPosition(own.segments, positionMs);
      if (index !== own.index || !own.isLoaded || !audio) return load(own, index, offsetMs);
      audio.currentTime = offsetMs / 1000;
      sound(own);
    },
    stop: (reason) => end(reason),
    warmup,
    warm({ agentId, entryId, text, voiceId }) {
      const [first] = splitReadAloudSegments(text).segments;
      if (!first) return;
      const memoKey = memoKeyOf(agentId, entryId);
      speakFirst(memoKey, text.slice(first.start, first.end), voiceId).catch(() => {
        // If the user has begun to listen meanwhile, the play tells of the failure.
        if (!isDisposed && current?.memoKey !== memoKey) telemetry.fault(memoKey, 'prefetch');
      });
    },
    noteTranscript: telemetry.transcript,
    reset() {
      end('stopped');
      clips.clear();
      snapshots.set(null);
      warmup.set(new Map());
    },
    dispose() {
      end('disposed');
      isDisposed = true;
      stopFollowingRate();
      clips.clear();
    },
  };
}
