import { useEffect } from 'react';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { memoKeyOf } from '../../client/speech/playback/readAloud.ts';
import { useClient } from '../../client/useClient.tsx';
import { sendNonceOf } from '../rows/entryTraits.ts';

/** Opens the text of the user's own memo while find is at a hit in it. */
export function useFoundMemo(agentId: string, entry: TranscriptEntry | undefined): void {
  const { voiceMemos } = useClient();
  const nonce = entry ? sendNonceOf(entry) : null;
  useEffect(() => {
    const { waveforms, transcripts } = voiceMemos.snapshots.get();
    if (nonce === null || !waveforms.has(nonce)) return;
    const memoKey = memoKeyOf(agentId, nonce);
    if (transcripts.has(memoKey)) return;
    voiceMemos.revealTranscript(memoKey);
    return () => voiceMemos.closeTranscript(memoKey);
  }, [voiceMemos, agentId, nonce]);
}
