import type { VoiceInputFault } from '../../../client/speech/recording/dictationTypes.ts';
import { KitLevelMeter } from '../../../platform/app-kit/level-meter/KitLevelMeter.tsx';
import { SimulatedLevels } from '../../../platform/app-kit/level-meter/SimulatedLevels.tsx';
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

const meterSizes = {
  sm: { widthPx: 42, heightPx: 14 },
  md: { widthPx: 70, heightPx: 20 },
};
const BAR_PX = 2;

export const VoiceLevelMeter = ({
  startedAtMs,
  stream,
  size = 'md',
}: Recording & { size?: keyof typeof meterSizes }) => (
  <span className="tamb-prompt-voice-meter" data-size={size}>
    <KitText level={size === 'sm' ? 'caption' : 'body2'} color="secondary" numeric aria-hidden>
      {startedAtMs !== null && <ElapsedTime sinceMs={startedAtMs} />}
    </KitText>
    <KitLevelMeter
      stream={stream}
      mode="spectrum"
      sensitivity={0.8}
      barColor="var(--mivren-text-secondary)"
      barWidth={BAR_PX}
      barGap={BAR_PX}
      barRadius={BAR_PX / 2}
      height={meterSizes[size].heightPx}
      fadeEdges={false}
      fallback={
        <SimulatedLevels
          isStill
          count={Math.ceil(meterSizes[size].widthPx / (2 * BAR_PX))}
          height={meterSizes[size].heightPx}
        />
      }
    />
  </span>
);

export const VoiceMemoRecordingChip = (recording: Recording) => (
  <span role="status" aria-label={useTranslate()(text.recordingMemo)} data-voice-memo-recording-chip>
    <VoiceLevelMeter {...recording} />
  </span>
);

export const TranscribingChip = ({ size = 'md' }: { size?: 'sm' | 'md' }) => (
  <span className="tamb-prompt-voice-processing" role="status" aria-label={useTranslate()(text.transcribing)}>
    <KitSpinner size={size} />
  </span>
);

export const VoiceErrorLine = ({ fault }: { fault: VoiceInputFault }) => (
  <KitText className="tamb-prompt-voice-error" level="caption" role="status" aria-live="polite">
    {useTranslate()(text[fault])}
  </KitText>
);
