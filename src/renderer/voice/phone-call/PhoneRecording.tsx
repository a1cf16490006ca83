import { SeekBar } from '../../media/players/controls.tsx';
import { usePlayback } from '../../media/players/usePlayback.ts';
import { useShownMedia } from '../../media/resolution/useShownMedia.ts';
import { resampleWaveformPeaks } from '../../platform/audio/waveformPeaks.ts';
import { playTimeText } from '../../platform/messages/dateTexts.ts';
import { useTexts, useTranslate } from '../../platform/messages/useTranslate.ts';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';

function PhoneRecordingToggle({
  isPlaying,
  isLoading,
  isDisabled,
  onToggle,
}: {
  isPlaying: boolean;
  isLoading: boolean;
  isDisabled: boolean;
  onToggle(): void;
}) {
  const say = useTranslate();
  return (
    <IconButton
      icon={<Icon name={isPlaying ? 'pause' : 'play'} variant={isLoading ? 'outline' : 'filled'} />}
      rounded
      variant="secondary"
      size="lg"
      isPending={isLoading}
      disabled={isDisabled}
      aria-label={say(isPlaying ? text.pauseRecording : text.playRecording)}
      onClick={onToggle}
    />
  );
}

const BAR_COUNT = 44;

/** What was said, to be heard. */
export function PhoneRecording({
  callId,
  url,
  peaks,
  durationMs,
}: {
  callId: string;
  url: string;
  peaks: readonly number[] | undefined;
  durationMs: number;
}) {
  const { locale } = useTexts();
  const shown = useShownMedia(url);
  const playback = usePlayback();
  const { isPlaying, seconds, duration } = playback;
  const path = resampleWaveformPeaks(callId, peaks, BAR_COUNT)
    .map((level, index) => `M${index * 4 + 2} ${10 - level * 9}v${level * 18}`)
    .join('');
  const bars = (
    <svg viewBox={`0 0 ${BAR_COUNT * 4} 20`} preserveAspectRatio="none" aria-hidden>
      <path d={path} />
    </svg>
  );
  return (
    <div className="tamb-phone-recording">
      {shown.phase === 'ready' && (
        <audio {...playback.elementProps} src={shown.media.src} preload="metadata" onError={shown.onError} />
      )}
      <PhoneRecordingToggle
        isPlaying={isPlaying}
        isLoading={shown.phase === 'loading'}
        isDisabled={shown.phase === 'failed'}
        onToggle={playback.toggle}
      />
      <span className="tamb-phone-recording__wave">
        <SeekBar playback={playback}>
          {bars}
          {bars}
        </SeekBar>
      </span>
      <time>{playTimeText(isPlaying || seconds > 0 ? seconds : duration || durationMs / 1000, locale)}</time>
    </div>
  );
}
