import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import {
  DEFAULT_VOICE_LANGUAGE,
  DEFAULT_VOICE_SPEED,
  normalizeVoiceLanguage,
  normalizeVoiceSpeed,
} from '../../../foundation/model/bots/voiceSettings.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { captureError } from '../../platform/errorReports.ts';
import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import type { RootPorts } from '../rootPorts.ts';
import type { RosterMembers } from '../roster/rosterModule.ts';
import type { SelectionMembers } from '../selection/selectionModule.ts';
import { createDictation } from './recording/dictationStore.ts';
import type { Dictation } from './recording/dictationTypes.ts';
import { createInputDevice, type InputDevice } from './inputDevice.ts';
import { createMemoTelemetry } from './playback/memoTelemetry.ts';
import type {
  Playback,
  ReadAloudRequest,
  StopReason,
  VoiceMemoPlayer,
  WarmupStates,
} from './playback/readAloud.ts';
import { createVoiceMemos, type VoiceMemos } from './playback/voiceMemos.ts';
import { createPlaybackSpeed, type PlaybackSpeed } from './playback/playbackSpeed.ts';
import type { VoiceFloor } from './voiceFloor.ts';
import { createVoicePreviewPlayer, type VoicePreviewPlayer } from './voicePreview.ts';

export interface SpeechMembers {
  dictation: Dictation;
  voiceMemoPlayer: Pick<
    VoiceMemoPlayer,
    'snapshots' | 'warmup' | 'toggle' | 'seek' | 'stop' | 'noteTranscript'
  > & {
    /** A conversation has left the screen, and with it what would stop the voice. */
    leave(conversation: Pick<ReadAloudRequest, 'agentId' | 'sessionId'>): void;
  };
  voiceMemos: VoiceMemos;
  playbackSpeed: PlaybackSpeed;
  inputDevice: InputDevice;
  voicePreview: VoicePreviewPlayer;
}

/** Everything that listens and speaks, except calls. */
export function createSpeechModule(
  deps: Pick<ModuleDeps, 'desktop' | 'registry' | 'clock' | 'reports' | 'session'> &
    RosterMembers &
    SelectionMembers & { voiceFloor: VoiceFloor },
): ClientModule<SpeechMembers, RootPorts> {
  const { desktop, registry, clock, reports, session, roster, selection, voiceFloor: floor } = deps;
  const inputDevice = createInputDevice(registry);
  const playbackSpeed = createPlaybackSpeed(registry);
  const voiceMemos = createVoiceMemos(registry);
  const voicePreview = createVoicePreviewPlayer({ desktop, floor });
  const dictation = createDictation({
    desktop,
    registry,
    clock,
    floor,
    readInputDeviceId: inputDevice.snapshots.get,
    // The language in which user and Bot speak on calls.
    readLanguage() {
      const agentId = selection.readCurrentAgentId();
      const { voiceLanguage } = roster.snapshots.get().agentsById.get(agentId ?? '') ?? {};
      const language = normalizeVoiceLanguage(voiceLanguage);
      return language === DEFAULT_VOICE_LANGUAGE ? undefined : language;
    },
  });

  const playback = createCell<Playback | null>(null, { name: 'read-aloud' });
  const warmup = createCell<WarmupStates>(new Map(), { name: 'read-aloud-warm-up' });
  let player: VoiceMemoPlayer | null = null;
  let loading: Promise<VoiceMemoPlayer> | null = null;
  const load = () =>
    (loading ??= import('./playback/voiceMemoPlayer.ts').then(({ createVoiceMemoPlayer }) => {
      const telemetry = createMemoTelemetry({
        reports,
        clock,
        readAccountSlot: session.accountSlot.get,
      });
      player = createVoiceMemoPlayer({
        desktop,
        clock,
        floor,
        rate: playbackSpeed.snapshots,
        telemetry,
        snapshots: playback,
        warmup,
      });
      return player;
    }));
  /** Counts stops, so that a message stopped while the player was still loading doesn't begin to speak. */
  let stops = 0;
  const stop = (reason: StopReason) => {
    stops++;
    player?.stop(reason);
  };
  let asked: ReadAloudRequest | null = null;
  const toggle = (request: ReadAloudRequest) => {
    asked = request;
    const [account, stopsBefore] = [session.accountScope(), stops];
    load().then(
      (loaded) => {
        if (!account.aborted && stops === stopsBefore) loaded.toggle(request);
      },
      (error: unknown) => {
        loading = null;
        captureError(error, { area: 'read-aloud' });
      },
    );
  };

  let shown = '';
  const stopFollowing = selection.snapshots.subscribe(() => {
    const now = JSON.stringify([selection.readCurrentAgentId(), selection.readCurrentSessionId()]);
    if (now === shown) return;
    shown = now;
    stop('navigated');
    voiceMemos.forgetTranscripts();
  });
  /** Speaking costs the service something, so the next answer is only prepared for users who have listened before. */
  const warm = async (agentId: string, sessionId: string, entry: TranscriptEntry) => {
    if (!player || playback.get() === null || agentId !== selection.readCurrentAgentId()) return;
    if (sessionId !== selection.readCurrentSessionId()) return;
    const { readAloudTextOf } = await import('./playback/readAloudText.ts');
    const text = readAloudTextOf(entry);
    if (text === '') return;
    player.warm({ agentId, sessionId, entryId: entry.id, text, ...voiceOf(roster, agentId, entry) });
  };
  const warmSoon = (agentId: string, sessionId: string, entry: TranscriptEntry) =>
    void warm(agentId, sessionId, entry).catch((error: unknown) =>
      captureError(error, { area: 'read-aloud-warm-up', level: 'warning' }),
    );

  return {
    members: {
      dictation,
      voiceMemoPlayer: {
        snapshots: playback,
        warmup,
        toggle,
        seek: (positionMs) => player?.seek(positionMs),
        stop,
        leave({ agentId, sessionId }) {
          if (asked?.agentId === agentId && asked.sessionId === sessionId) stop('navigated');
        },
        noteTranscript: (memoKey, action) => player?.noteTranscript(memoKey, action),
      },
      voiceMemos,
      playbackSpeed,
      inputDevice,
      voicePreview,
    },
    ports: {
      entriesFeed: {
        onAppended({ agentId, sessionId, entry, arrival }) {
          if (arrival === 'live') warmSoon(agentId, sessionId, entry);
        },
        onUpdated: ({ agentId, sessionId, after }) => warmSoon(agentId, sessionId, after),
      },
      storeLastWrites() {
        dictation.keepWords();
        dictation.commitAtOnce();
      },
    },
    lifecycle: combineLifecycles(
      inputDevice,
      playbackSpeed,
      voiceMemos,
      { reset: voicePreview.stop, dispose: voicePreview.dispose },
      dictation,
      { reset: () => player?.reset(), dispose: () => player?.dispose() },
      stopFollowing,
    ),
  };
}

/** The voice of the Bot that has said it. In a group chat, that is one of its members. */
export function voiceOf(
  { snapshots }: Pick<RosterMembers['roster'], 'snapshots'>,
  agentId: string,
  entry: TranscriptEntry,
): Pick<ReadAloudRequest, 'voiceId' | 'voiceSpeed'> {
  const { agentsById } = snapshots.get();
  const authorId = entry.kind === 'send-message' || entry.kind === 'message' ? entry.author?.id : undefined;
  const { voiceId, voiceSpeed } = agentsById.get(authorId ?? agentId) ?? agentsById.get(agentId) ?? {};
  return { voiceId: voiceId || null, voiceSpeed: normalizeVoiceSpeed(voiceSpeed ?? DEFAULT_VOICE_SPEED) };
}
