import { useClient } from '../../client/useClient.tsx';
import { resampleWaveformPeaks } from '../../platform/audio/waveformPeaks.ts';
import { playTimeText } from '../../platform/messages/dateTexts.ts';
import { useTexts, useTranslate } from '../../platform/messages/useTranslate.ts';
import { announce } from '../../platform/overlays/announcements.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { ProgressRingGlyph } from '../../platform/ui-kit/status/ProgressRing.tsx';
import { SeekBar } from '../../media/players/controls.tsx';
import { PLAYBACK_RATES } from '../../media/players/playbackRates.ts';
import { text } from './messages.ts';
import { useHeldReason } from './useHeldReason.ts';
import type { VoiceMemo } from './useVoiceMemo.ts';

const BARS = 44;
const BAR_STEP = 4;
const VIEW_HEIGHT = 20;

const waveformOf = (seed: string, peaks: readonly number[] | undefined) =>
  resampleWaveformPeaks(seed, peaks, BARS)
    .map((peak, index) => {
      const height = peak * (VIEW_HEIGHT - 4);
      return `M${index * BAR_STEP + 1} ${(VIEW_HEIGHT - height) / 2}v${height}`;
    })
    .join('');

function PlayControl({ memo }: { memo: VoiceMemo }) {
  const say = useTranslate();
  const { status } = memo;
  const labels = { playing: text.pause, preparing: text.preparing, paused: text.play };
  const ring = <ProgressRingGlyph indeterminate size="sm" />;
  const icon = <Icon name={status === 'playing' ? 'pause' : 'play'} variant="filled" />;
  return (
    <IconButton
      variant={status === 'playing' ? 'primary' : 'secondary'}
      rounded
      size="lg"
      icon={status === 'preparing' ? ring : icon}
      aria-busy={status === 'preparing' || undefined}
      aria-label={say(status === 'idle' || status === 'failed' ? text.play : labels[status])}
      heldReason={useHeldReason()}
      onClick={memo.toggle}
    />
  );
}

function RateButton() {
  const say = useTranslate();
  const { playbackSpeed } = useClient();
  const playbackRate = useStore(playbackSpeed.snapshots);
  const cycle = () => {
    const next = PLAYBACK_RATES.find((rate) => rate > playbackRate) ?? PLAYBACK_RATES[0] ?? 1;
    playbackSpeed.set(next);
    announce(say(text.playbackSpeed, { playbackRate: next }));
  };
  return (
    <Button
      data-step
      variant="ghost"
      size="sm"
      title={say(text.playbackSpeed, { playbackRate })}
      onClick={cycle}
    >
      <span aria-hidden>{say(text.rate, { playbackRate })}</span>
    </Button>
  );
}

/** The controls of a memo: play, its waveform to seek in, its time, its speed and its text. */
export function VoiceMemoBar({ memo, peaks }: { memo: VoiceMemo; peaks?: readonly number[] | undefined }) {
  const { say, locale } = useTexts();
  const { status, positionMs, durationMs, isTranscriptOpen } = memo;
  if (status === 'failed')
    return (
      <div className="tamb-voice-memo__bar" data-find-skip="">
        <PlayControl memo={memo} />
        <span className="tamb-voice-memo__failure" role="alert">
          {say(text.failed)}
        </span>
        <Button variant="secondary" size="sm" onClick={memo.toggle}>
          {say(text.tryAgain)}
        </Button>
      </div>
    );
  const hasBegun = status !== 'idle';
  const wave = (
    <svg viewBox={`0 0 ${BARS * BAR_STEP - 2} ${VIEW_HEIGHT}`} preserveAspectRatio="none" aria-hidden>
      <path d={waveformOf(memo.memoKey, peaks)} />
    </svg>
  );
  return (
    <div className="tamb-voice-memo__bar" data-find-skip="">
      <PlayControl memo={memo} />
      <SeekBar
        playback={{
          seconds: positionMs / 1000,
          duration: durationMs / 1000,
          seek: (seconds) => memo.seek(seconds * 1000),
          toggle: memo.toggle,
        }}
      >
        {wave}
        {wave}
      </SeekBar>
      <time>{playTimeText((hasBegun ? positionMs : durationMs) / 1000, locale)}</time>
      <RateButton />
      <IconButton
        variant="ghost"
        size="sm"
        icon={isTranscriptOpen ? 'chevron-up' : 'chevron-down'}
        aria-label={say(isTranscriptOpen ? text.hideTranscript : text.showTranscript)}
        aria-expanded={isTranscriptOpen}
        heldReason={memo.isTranscriptHeld ? say(text.onCall) : undefined}
        onClick={memo.toggleTranscript}
      />
    </div>
  );
}
