import type { VoiceInputFault } from '../../../client/speech/recording/dictationTypes.ts';
import { KitLevelMeter } from '../../../platform/app-kit/level-meter/KitLevelMeter.tsx';
import { KitSpinner } from '../../../platform/app-kit/status/activity.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { ElapsedTime } from '../../../platform/text/ElapsedTime.tsx';
import { text } from './messages.ts';
import './voiceStatus.css';

interface Recording {
  /** Null while the microphone is still opening. */
  startedAtMs: number | null;
  stream: MediaStream | null;
}

export const VoiceLevelMeter = ({ startedAtMs, stream }: Recording) => (
  <span className="tamb-prompt-voice-meter">
    <KitText level="body2" color="secondary" numeric aria-hidden>
      {startedAtMs !== null && <ElapsedTime sinceMs={startedAtMs} />}
    </KitText>
    <KitLevelMeter
      stream={stream}
      mode="spectrum"
      sensitivity={0.8}
      barColor="var(--mivren-text-secondary)"
      barWidth={2}
      barGap={2}
      barRadius={1}
      height={20}
      fadeEdges={false}
    />
  </span>
);

export const VoiceMemoRecordingChip = (recording: Recording) => (
  <span role="status" aria-label={useTranslate()(text.recordingMemo)} data-voice-memo-recording-chip>
    <VoiceLevelMeter {...recording} />
  </span>
);

export const TranscribingChip = () => (
  <span className="tamb-prompt-voice-processing" role="status" aria-label={useTranslate()(text.transcribing)}>
    <KitSpinner size="md" />
  </span>
);

export const VoiceErrorLine = ({ fault }: { fault: VoiceInputFault }) => (
  <KitText className="tamb-prompt-voice-error" level="caption" role="status" aria-live="polite">
    {useTranslate()(text[fault])}
  </KitText>
);
