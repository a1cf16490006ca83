import { type MouseEventHandler, useEffect, useEffectEvent, useRef } from 'react';
import { prefersReducedMotion } from '../../motion/reducedMotion.ts';
import { Icon } from '../../ui-kit/icon/Icon.tsx';
import { IconButton } from '../../ui-kit/buttons/IconButton.tsx';
import type { KitDismiss } from './bannerModel.ts';
import './dismiss.css';

interface DismissHandlers {
  onDismissClick: MouseEventHandler<HTMLButtonElement>;
  onCountdownEnd: () => void;
}

export interface KitBannerDismissProps extends DismissHandlers {
  dismiss: KitDismiss;
  isCountdownPaused: boolean;
}

export function KitBannerDismiss({
  dismiss,
  isCountdownPaused,
  onDismissClick,
  onCountdownEnd,
}: KitBannerDismissProps) {
  switch (dismiss.kind) {
    case 'none':
      return null;
    case 'close':
      return (
        <IconButton
          icon="x"
          rounded
          size="sm"
          aria-label={dismiss.label}
          data-tamb-banner="dismiss"
          onClick={onDismissClick}
        />
      );
    case 'timed':
      return (
        <KitCountdownDismiss
          label={dismiss.label}
          durationMs={dismiss.durationMs}
          isPaused={isCountdownPaused}
          {...{ onDismissClick, onCountdownEnd }}
        />
      );
  }
}

export interface KitCountdownDismissProps extends DismissHandlers {
  label: string;
  durationMs: number;
  isPaused: boolean;
}

/** A close button in a ring that shows how long the banner stays. */
function KitCountdownDismiss({
  label,
  durationMs,
  isPaused,
  onDismissClick,
  onCountdownEnd,
}: KitCountdownDismissProps) {
  const circle = useRef<SVGCircleElement>(null);
  const countdown = useRef<Animation>(null);
  const end = useEffectEvent(onCountdownEnd);

  // The animation is the timer, so the ring shows the time that is really left. With reduced motion, style sheets would
  // stop it, and the banner would stay for good.
  useEffect(() => {
    const empty = prefersReducedMotion() ? 0 : 100;
    const animation = circle.current!.animate(
      [{ strokeDashoffset: 0 }, { strokeDashoffset: empty }],
      durationMs,
    );
    animation.onfinish = () => end();
    countdown.current = animation;
    return () => animation.cancel();
  }, [durationMs]);

  useEffect(() => {
    const animation = countdown.current!;
    // If it were played again, it would count down once more on a banner that is already leaving.
    if (animation.playState === 'finished') return;
    if (isPaused) animation.pause();
    else animation.play();
  }, [isPaused, durationMs]);

  const ring = { cx: 12, cy: 12, r: 11, pathLength: 100 };
  return (
    <IconButton
      rounded
      size="sm"
      aria-label={label}
      data-tamb-banner="timer-dismiss"
      onClick={onDismissClick}
      iconSize={24}
      icon={
        <span className="tamb-kit-countdown">
          <svg viewBox="0 0 24 24">
            <circle {...ring} />
            <circle {...ring} ref={circle} data-tamb-banner="countdown" strokeDasharray={100} />
          </svg>
          <Icon name="x" color="secondary" size="xs" />
        </span>
      }
    />
  );
}
