import { useMemo } from 'react';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { VoiceCallPhases } from '../../client/speech/calls/callPhases.ts';
import { memoKeyOf, type Playback, type ReadAloudRequest } from '../../client/speech/playback/readAloud.ts';
import {
  type SpokenSegment,
  splitReadAloudSegments,
  totalDurationMs,
} from '../../client/speech/playback/segments.ts';
import { voiceOf } from '../../client/speech/speechModule.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { sendNonceOf } from '../rows/entryTraits.ts';
import { useTranscriptInteractions } from '../entry-views/pieces/TranscriptInteractions.tsx';

export interface VoiceMemo {
  memoKey: string;
  text: string;
  status: Playback['status'];
  positionMs: number;
  durationMs: number;
  segments: readonly SpokenSegment[];
  isTruncated: boolean;
  isTranscriptOpen: boolean;
  /** During a call with the Bot, no transcript is open. */
  isTranscriptHeld: boolean;
  toggle(): void;
  seek(positionMs: number): void;
  toggleTranscript(): void;
}

/** A message as something to listen to. The user's own is read in the default voice, not in the Bot's. */
export function useVoiceMemo(entry: TranscriptEntry, text: string, { isOwn }: { isOwn: boolean }): VoiceMemo {
  const { roster, voiceMemoPlayer, voiceMemos, voiceCalls } = useClient();
  const { agentId, sessionId = '', holdEntry } = useTranscriptInteractions();
  // The user's own message gets another id once it has arrived, but stays the same memo.
  const entryId = (isOwn && sendNonceOf(entry)) || entry.id;
  const memoKey = memoKeyOf(agentId, entryId);
  const playback = useStoreSelector(voiceMemoPlayer.snapshots, (now) =>
    now?.memoKey === memoKey ? now : null,
  );
  const isTranscriptHeld = useStoreSelector(
    voiceCalls.snapshots,
    (call) => call?.agentId === agentId && VoiceCallPhases.isCallUnderway(call.phase),
  );
  const isOpened = useStoreSelector(voiceMemos.snapshots, ({ transcripts }) => transcripts.has(memoKey));
  const isTranscriptOpen = isOpened && !isTranscriptHeld;
  const plan = useMemo(() => splitReadAloudSegments(text), [text]);
  const segments = playback?.segments ?? plan.segments;
  return {
    memoKey,
    text,
    segments,
    isTranscriptOpen,
    isTranscriptHeld,
    isTruncated: plan.isTruncated,
    status: playback?.status ?? 'idle',
    positionMs: playback?.positionMs ?? 0,
    durationMs: playback?.durationMs ?? totalDurationMs(segments),
    toggle() {
      const voice = isOwn ? { voiceId: null, voiceSpeed: 1 } : voiceOf(roster, agentId, entry);
      const request: ReadAloudRequest = { agentId, sessionId, entryId, text, ...voice };
      voiceMemoPlayer.toggle(request);
    },
    seek(positionMs) {
      // Otherwise the player would seek in whatever else it plays now.
      if (playback) voiceMemoPlayer.seek(positionMs);
    },
    toggleTranscript() {
      holdEntry?.(entry.id, 'unless-pinned');
      voiceMemoPlayer.noteTranscript(memoKey, isTranscriptOpen ? 'collapsed' : 'expanded');
      if (isTranscriptOpen) voiceMemos.closeTranscript(memoKey);
      else voiceMemos.revealTranscript(memoKey);
    },
  };
}
