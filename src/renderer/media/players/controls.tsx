import type { CSSProperties, ReactNode } from 'react';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { playTimeText } from '../../platform/messages/dateTexts.ts';
import { useTexts, useTranslate } from '../../platform/messages/useTranslate.ts';
import { Select } from '../../platform/ui-kit/select/Select.tsx';
import { text } from './messages.ts';
import './players.css';
import { PLAYBACK_RATES } from './playbackRates.ts';
import type { Playback } from './usePlayback.ts';

const KEY_STEP_SECONDS = 5;

export interface SeekBarProps {
  playback: Pick<Playback, 'seconds' | 'duration' | 'seek'> & Partial<Pick<Playback, 'toggle'>>;
  children?: ReactNode;
}

/** An invisible slider lies over the drawn bar, which reads the played share from `--played`. */
export function SeekBar({ playback, children }: SeekBarProps) {
  const { say, locale } = useTexts();
  const { seconds, duration, seek, toggle } = playback;
  const played = { '--played': `${duration ? (seconds / duration) * 100 : 0}%` };
  return (
    <span className="tamb-seek-bar" style={played as CSSProperties}>
      {children ?? <span className="tamb-seek-bar__track" />}
      <input
        type="range"
        step="any"
        max={duration}
        value={seconds}
        aria-label={say(text.seek)}
        aria-valuetext={say(text.timeOf, {
          time: playTimeText(seconds, locale),
          duration: playTimeText(duration, locale),
        })}
        onChange={(event) => seek(event.currentTarget.valueAsNumber)}
        onKeyDown={(event) => {
          // A press on the bar leaves the focus there, but the space bar is still meant to play or pause.
          if (event.key === ' ' && toggle) {
            event.preventDefault();
            if (!event.repeat) toggle();
          }
          const direction = { ArrowLeft: -1, ArrowRight: 1 }[event.key];
          if (!direction) return;
          event.preventDefault();
          seek(Math.max(0, seconds + direction * Math.min(KEY_STEP_SECONDS, duration / 10)));
        }}
      />
    </span>
  );
}

export interface VideoSpeedMenuProps {
  playbackRate: number;
  onChange(playbackRate: number): void;
  onOpenChange(isOpen: boolean): void;
}

export function VideoSpeedMenu({ playbackRate, onChange, onOpenChange }: VideoSpeedMenuProps) {
  const say = useTranslate();
  return (
    <Select.Root
      className="tamb-video-player__speed"
      variant="ghost"
      size="sm"
      hug
      placement="top-end"
      contentWidth="max-content"
      ariaLabel={say(text.playbackSpeed, { playbackRate })}
      options={PLAYBACK_RATES.map((rate) => ({ value: rate, label: say(text.rate, { playbackRate: rate }) }))}
      value={playbackRate}
      onValueChange={(rate) => onChange(rate ?? 1)}
      onOpenChange={onOpenChange}
    />
  );
}

export interface VideoSpeedButtonProps {
  lead: ReactNode;
  playbackRate: number;
  onCycleRate(): void;
}

export function VideoSpeedButton({ lead, playbackRate, onCycleRate }: VideoSpeedButtonProps) {
  const say = useTranslate();
  return (
    <div className="tamb-speed-row">
      {lead}
      <Button
        data-step
        variant="ghost"
        size="sm"
        title={say(text.playbackSpeed, { playbackRate })}
        onClick={onCycleRate}
      >
        <span aria-hidden>{say(text.rate, { playbackRate })}</span>
      </Button>
    </div>
  );
}
