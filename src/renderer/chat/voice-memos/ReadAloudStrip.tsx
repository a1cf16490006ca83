import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { readAloudTextOf } from '../../client/speech/playback/readAloudText.ts';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useEffect, useMemo, useRef } from 'react';
import { keepInReach } from './keepInReach.ts';
import { KaraokeText } from './KaraokeText.tsx';
import { text } from './messages.ts';
import { useVoiceMemo } from './useVoiceMemo.ts';
import { VoiceMemoBar } from './VoiceMemoBar.tsx';
import './voiceMemos.css';

/** Below an answer that is read aloud. */
export function ReadAloudStrip({ entry }: { entry: TranscriptEntry }) {
  const say = useTranslate();
  const spoken = useMemo(() => readAloudTextOf(entry), [entry]);
  const memo = useVoiceMemo(entry, spoken, { isOwn: false });
  const { isTranscriptOpen } = memo;
  const isUnderWay = memo.status !== 'idle' && memo.status !== 'failed';
  const strip = useRef<HTMLDivElement>(null);
  useEffect(() => (isUnderWay && strip.current ? keepInReach(strip.current) : undefined), [isUnderWay]);
  return (
    <div
      ref={strip}
      className="tamb-voice-memo"
      role="group"
      aria-label={say(text.readAloud)}
      data-open={isTranscriptOpen || undefined}
      data-find-skip=""
    >
      <VoiceMemoBar memo={memo} />
      {isTranscriptOpen && <KaraokeText memo={memo} />}
      {memo.isTruncated && !isTranscriptOpen && (
        <KitText level="caption" color="secondary" data-voice-memo-abridged>
          {say(text.abridged)}
        </KitText>
      )}
    </div>
  );
}
