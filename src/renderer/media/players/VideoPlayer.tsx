import { type RefObject, useImperativeHandle, useState } from 'react';
import { useClient } from '../../client/useClient.tsx';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { playTimeText } from '../../platform/messages/dateTexts.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import { SeekBar, VideoSpeedMenu } from './controls.tsx';
import './players.css';
import { usePlayback } from './usePlayback.ts';
import { hasNoPicture, reportVideoFailure } from './videoFailure.ts';

export interface VideoPlayerProps {
  src: string;
  name: string;
  autoPlay: boolean;
  /** Gets the function that starts and pauses the film. */
  toggleRef: RefObject<(() => void) | null>;
  onError(): void;
  /** The browser can read the film, but not show it. */
  onUnseen(): void;
}

/** While the film plays, its controls show only for the pointer and the keyboard. */
export function VideoPlayer({ src, name, autoPlay, toggleRef, onError, onUnseen }: VideoPlayerProps) {
  const { say, locale } = useTexts();
  const playback = usePlayback();
  useImperativeHandle(toggleRef, () => playback.toggle);
  const { reports } = useClient();
  const [isMenuOpen, setIsMenuOpen] = useState(false);
  const { isPlaying, isMuted } = playback;
  return (
    <div className="tamb-video-player" data-quiet={(isPlaying && !isMenuOpen) || undefined}>
      <video
        {...playback.elementProps}
        {...{ src, autoPlay }}
        onError={({ currentTarget }) => {
          reportVideoFailure(reports, name, currentTarget);
          onError();
        }}
        onLoadedMetadata={({ currentTarget }) => {
          if (!hasNoPicture(currentTarget)) return;
          reportVideoFailure(reports, name, currentTarget);
          onUnseen();
        }}
        aria-label={name}
        onClick={playback.toggle}
      />
      <div className="tamb-video-player__controls" dir="ltr">
        <IconButton
          variant="ghost"
          size="sm"
          icon={isPlaying ? 'pause' : 'play'}
          aria-label={say(isPlaying ? text.pause : text.play)}
          onClick={playback.toggle}
        />
        <time>{playTimeText(playback.seconds, locale)}</time>
        <SeekBar playback={playback} />
        <time>{playTimeText(playback.duration, locale)}</time>
        <IconButton
          variant="ghost"
          size="sm"
          icon={isMuted ? 'speaker-slash' : 'speaker'}
          aria-label={say(isMuted ? text.unmute : text.mute)}
          onClick={playback.toggleMute}
        />
        <VideoSpeedMenu
          playbackRate={playback.playbackRate}
          onChange={playback.setRate}
          onOpenChange={setIsMenuOpen}
        />
      </div>
    </div>
  );
}
