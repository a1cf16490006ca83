import { useMemo } from 'react';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { useAccessFlag } from '../../client/account/access.ts';
import { memoKeyOf } from '../../client/speech/playback/readAloud.ts';
import { readAloudTextOf } from '../../client/speech/playback/readAloudText.ts';
import { voiceOf } from '../../client/speech/speechModule.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { useTranscriptInteractions } from '../entry-views/pieces/TranscriptInteractions.tsx';
import { useHeldReason } from './useHeldReason.ts';

/**
 * Opens the strip below an answer and begins to read, or puts both away. Null for what has no words to read, and
 * where the account has no speech.
 */
export function useReadAloud(
  entry: TranscriptEntry,
): { isShown: boolean; heldReason: string | undefined; toggle(): void } | null {
  const { roster, voiceMemoPlayer, voiceMemos } = useClient();
  const { agentId, sessionId = '', holdEntry } = useTranscriptInteractions();
  const text = useMemo(() => readAloudTextOf(entry), [entry]);
  const memoKey = memoKeyOf(agentId, entry.id);
  const isShown = useStoreSelector(voiceMemos.snapshots, ({ strip }) => strip === memoKey);
  const heldReason = useHeldReason();
  const isSpeechHidden = useAccessFlag('speechUiHidden');
  if (text === '' || isSpeechHidden) return null;
  return {
    isShown,
    heldReason: isShown ? undefined : heldReason,
    toggle() {
      holdEntry?.(entry.id, 'unless-pinned');
      voiceMemos.showStrip(isShown ? null : memoKey);
      if (isShown) voiceMemoPlayer.stop('stopped');
      else {
        const voice = voiceOf(roster, agentId, entry);
        voiceMemoPlayer.toggle({ agentId, sessionId, entryId: entry.id, text, ...voice });
      }
    },
  };
}
