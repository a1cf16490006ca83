import { KitLevelMeter } from '../../../platform/app-kit/level-meter/KitLevelMeter.tsx';
import { KitSpinner } from '../../../platform/app-kit/status/activity.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import './voiceStatus.css';

interface Recording {
  duration: string;
  stream?: MediaStream | null;
}

export const VoiceLevelMeter = ({ duration, stream, size }: Recording & { size?: 'sm' }) => (
  <span className="tamb-prompt-voice-meter" data-size={size}>
    <KitText level="body2" color="secondary" numeric aria-hidden>
      {duration}
    </KitText>
    <KitLevelMeter
      stream={stream}
      mode="spectrum"
      sensitivity={0.8}
      barColor="var(--mivren-text-secondary)"
      barWidth={2}
      barGap={2}
      barRadius={1}
      height={size === 'sm' ? 14 : 20}
      fadeEdges={false}
    />
  </span>
);

export const VoiceMemoRecordingChip = (recording: Recording) => (
  <span role="status" aria-label={useTranslate()(text.recordingMemo)} data-voice-memo-recording-chip>
    <VoiceLevelMeter {...recording} />
  </span>
);

export const TranscribingChip = ({ size = 'md' }: { size?: 'md' | 'sm' }) => (
  <span className="tamb-prompt-voice-processing" role="status" aria-label={useTranslate()(text.transcribing)}>
    <KitSpinner size={size} />
  </span>
);

export const VoiceErrorLine = ({ error }: { error: Error }) => (
  <KitText className="tamb-prompt-voice-error" level="caption" role="status" aria-live="polite">
    {error.message}
  </KitText>
);
