import { useEffect, useEffectEvent } from 'react';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { playTimeText } from '../../platform/messages/dateTexts.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { attachmentMeasures } from '../attachmentLayout.ts';
import { text } from './messages.ts';
import { SeekBar, VideoSpeedButton } from './controls.tsx';
import './players.css';
import { PLAYBACK_RATES } from './playbackRates.ts';
import { usePlayback } from './usePlayback.ts';

/** Shared by the players of one file, so that one goes on where the other stopped. */
export interface AudioSession {
  currentTime: number;
  playbackRate: number;
  /** In seconds, once it is known. */
  duration?: number;
}

export interface AudioPlayerProps {
  src: string;
  /** A file always shows the same waveform. */
  waveformSeed: string;
  name: string;
  surface: 'chat' | 'fullscreen';
  session?: AudioSession | undefined;
  /** Whether another player of the session is playing, so that this one must pause. */
  isSuspended?: boolean | undefined;
  onDuration?(seconds: number): void;
  onPlaying?(isPlaying: boolean): void;
  onUnavailable(): void;
}

const BAR_COUNT = 40;

/** The waveform is made up: measuring it would load every file that scrolls past. */
function waveformOf(seed: string): string {
  let state = new TextEncoder().encode(seed).reduce((hash, byte) => Math.imul(hash, 31) + byte, 7);
  return Array.from({ length: BAR_COUNT }, (_, index) => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    const height = 2 + (state >>> 28) * 0.7;
    return `M${index * 4 + 2} ${8 - height / 2}v${height}`;
  }).join('');
}

export function AudioPlayer({
  src,
  waveformSeed,
  name,
  surface,
  session,
  isSuspended,
  onDuration,
  onPlaying,
  onUnavailable,
}: AudioPlayerProps) {
  const { say, locale } = useTexts();
  const playback = usePlayback();
  const { element, isPlaying, seconds, duration, playbackRate } = playback;

  useEffect(() => {
    if (!element) return;
    if (isSuspended) return element.pause();
    if (!session) return;
    const { currentTime, playbackRate } = session;
    Object.assign(element, { currentTime, playbackRate });
    const begin = () => {
      // A Bot may have written another sound to the same path since.
      if (session.duration !== undefined && session.duration !== element.duration) element.currentTime = 0;
      session.duration = element.duration;
    };
    const note = () =>
      Object.assign(session, {
        // A sound that was played to its end starts anew.
        currentTime: element.ended ? 0 : element.currentTime,
        playbackRate: element.playbackRate,
      });
    element.addEventListener('loadedmetadata', begin);
    element.addEventListener('timeupdate', note);
    return () => {
      element.removeEventListener('loadedmetadata', begin);
      element.removeEventListener('timeupdate', note);
    };
  }, [element, session, isSuspended]);

  const tellDuration = useEffectEvent((known: number) => onDuration?.(known));
  useEffect(() => {
    if (duration > 0) tellDuration(duration);
  }, [duration]);

  const tellPlaying = useEffectEvent((now: boolean) => onPlaying?.(now));
  useEffect(() => {
    if (!isPlaying) return undefined;
    tellPlaying(true);
    return () => tellPlaying(false);
  }, [isPlaying]);

  const bars = (
    <svg viewBox={`0 0 ${BAR_COUNT * 4} 16`} preserveAspectRatio="none" aria-hidden>
      <path d={waveformOf(waveformSeed)} />
    </svg>
  );
  return (
    <div className="tamb-audio-inline" data-surface={surface} style={{ height: attachmentMeasures.chipPx }}>
      <audio {...playback.elementProps} src={src} preload="metadata" onError={onUnavailable} />
      <IconButton
        variant="secondary"
        rounded
        size="lg"
        icon={<Icon name={isPlaying ? 'pause' : 'play'} variant="filled" />}
        aria-label={say(isPlaying ? text.pauseNamed : text.playNamed, { name })}
        onClick={playback.toggle}
      />
      <VideoSpeedButton
        playbackRate={playbackRate}
        onCycleRate={() => playback.setRate(PLAYBACK_RATES.find((rate) => rate > playbackRate) ?? 1)}
        lead={
          <div className="tamb-audio-inline__body">
            <bdi title={name}>{name}</bdi>
            <time>{playTimeText(isPlaying || seconds > 0 ? seconds : duration, locale)}</time>
            <SeekBar playback={playback}>
              {bars}
              {bars}
            </SeekBar>
          </div>
        }
      />
    </div>
  );
}
