import type { ReactNode } from 'react';
import type { EntryOfKind, TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { memoKeyOf } from '../../client/speech/playback/readAloud.ts';
import { useClient } from '../../client/useClient.tsx';
import { lazyModule } from '../../platform/lazyModule.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { useTranscriptInteractions } from '../entry-views/pieces/TranscriptInteractions.tsx';
import { sendNonceOf } from '../rows/entryTraits.ts';

const Strip = lazyModule(() => import('./ReadAloudStrip.tsx')).component((module) => module.ReadAloudStrip);
const OwnMemo = lazyModule(() => import('./OwnVoiceMemo.tsx')).component((module) => module.OwnVoiceMemo);

/** The strip for reading aloud, below the one answer that has it. */
export function ReadAloudPlace({ entry }: { entry: TranscriptEntry }) {
  const { agentId } = useTranscriptInteractions();
  const memoKey = memoKeyOf(agentId, entry.id);
  const isShown = useStoreSelector(useClient().voiceMemos.snapshots, ({ strip }) => strip === memoKey);
  return isShown && <Strip entry={entry} />;
}

/** The text of a message from the user, as a memo if it was spoken as one. */
export function SpokenOrWritten({ entry, children }: { entry: EntryOfKind<'message'>; children: ReactNode }) {
  const nonce = sendNonceOf(entry);
  const waveform = useStoreSelector(useClient().voiceMemos.snapshots, ({ waveforms }) =>
    nonce === null ? undefined : waveforms.get(nonce),
  );
  if (!waveform) return children;
  return (
    <OwnMemo entry={entry} waveform={waveform}>
      {children}
    </OwnMemo>
  );
}
