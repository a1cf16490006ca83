import type { ReactNode } from 'react';
import type { EntryOfKind } from '../../../card-formats/transcriptEntry.ts';
import type { VoiceMemoWaveform } from '../../client/speech/recording/dictationTypes.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import { useVoiceMemo } from './useVoiceMemo.ts';
import { VoiceMemoBar } from './VoiceMemoBar.tsx';
import './voiceMemos.css';

export interface OwnVoiceMemoProps {
  entry: EntryOfKind<'message'>;
  waveform: VoiceMemoWaveform;
  /** The message as it would show if it had been typed. */
  children: ReactNode;
}

/** A message that the user has spoken. Its sound isn't kept anywhere, so playing it reads its text aloud. */
export function OwnVoiceMemo({ entry, waveform, children }: OwnVoiceMemoProps) {
  const say = useTranslate();
  const memo = useVoiceMemo(entry, entry.content.trim(), { isOwn: true });
  const durationMs = memo.status === 'idle' ? waveform.durationMs : memo.durationMs;
  return (
    <div className="tamb-voice-memo" role="group" aria-label={say(text.voiceMemo)}>
      <VoiceMemoBar memo={{ ...memo, durationMs }} peaks={waveform.peaks} />
      {memo.isTranscriptOpen && (
        <div data-speaker="user" data-voice-memo-transcript>
          {children}
        </div>
      )}
    </div>
  );
}
