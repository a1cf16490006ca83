import { type SyntheticEvent, useState } from 'react';

interface PlaybackState {
  isPlaying: boolean;
  isMuted: boolean;
  seconds: number;
  /** 0 while it isn't known. */
  duration: number;
  playbackRate: number;
}

export type Playback = ReturnType<typeof usePlayback>;

/** The state and the controls of an audio or video element, which gets `elementProps`. */
export function usePlayback() {
  const [element, setElement] = useState<HTMLMediaElement | null>(null);
  const [state, setState] = useState<PlaybackState>({
    isPlaying: false,
    isMuted: false,
    seconds: 0,
    duration: 0,
    playbackRate: 1,
  });
  const follow = ({ currentTarget: media }: SyntheticEvent<HTMLMediaElement>) =>
    setState({
      isPlaying: !media.paused,
      isMuted: media.muted,
      seconds: media.currentTime,
      duration: Number.isFinite(media.duration) ? media.duration : 0,
      playbackRate: media.playbackRate,
    });
  const set = (change: Partial<Pick<HTMLMediaElement, 'currentTime' | 'playbackRate' | 'muted'>>) => {
    if (element) Object.assign(element, change);
  };
  return {
    ...state,
    element,
    elementProps: {
      ref: setElement,
      onPlay: follow,
      onPause: follow,
      onTimeUpdate: follow,
      onDurationChange: follow,
      onRateChange: follow,
      onVolumeChange: follow,
    },
    toggle() {
      // A file that can't be played reports that by its error event. A pause may also interrupt the start.
      if (element?.paused) element.play().catch(() => {});
      else element?.pause();
    },
    seek(seconds: number) {
      set({ currentTime: seconds });
      setState((old) => ({ ...old, seconds }));
    },
    setRate: (playbackRate: number) => set({ playbackRate }),
    toggleMute: () => set({ muted: !state.isMuted }),
  };
}
