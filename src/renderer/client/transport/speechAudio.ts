import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { captureError } from '../../platform/errorReports.ts';
import { dataUrlToBlobUrl } from './dataUrls.ts';

export interface SpeechAudioPlayer {
  /** To be called while the user clicks: only then may the page play sound later by itself. */
  prepare(): Promise<void>;
  play(url: string): Promise<void>;
  setPlaybackRate(rate: number): void;
  stop(): void;
  /** Counts the playbacks that came to their end. */
  onEnded: CellView<number>;
}

/** A few silent samples. */
const SILENCE =
  'data:audio/wav;base64,UklGRiwAAABXQVZFZm10IBAAAAABAAEAQB8AAIA+AAACABAAZGF0YQgAAAAAAAAAAAAAAA==';

export function createSpeechAudioPlayer(): SpeechAudioPlayer {
  const ended = createCell(0, { name: 'speech-audio-ended' });
  let element: HTMLAudioElement | null = null;
  let release: (() => void) | undefined;
  let rate = 1;

  const releaseUrl = () => {
    release?.();
    release = undefined;
  };
  const elementInUse = () => {
    if (element) return element;
    element = new Audio();
    element.addEventListener('ended', () => {
      ended.update((count) => count + 1);
      releaseUrl();
    });
    return element;
  };
  const halt = (audio: HTMLAudioElement) => {
    audio.pause();
    audio.currentTime = 0;
  };

  return {
    async prepare() {
      elementInUse();
      const clip = dataUrlToBlobUrl(SILENCE);
      const audio = new Audio(clip.url);
      try {
        await audio.play();
        audio.pause();
      } catch (error) {
        // Without a click the browser plays nothing, and says so by this name.
        const isExpected = error instanceof DOMException && error.name === 'NotAllowedError';
        if (!isExpected) captureError(error, { area: 'speech-audio', level: 'warning' });
      } finally {
        clip.release?.();
      }
    },
    async play(url) {
      const audio = elementInUse();
      halt(audio);
      releaseUrl();
      const loadable = dataUrlToBlobUrl(url);
      release = loadable.release;
      audio.src = loadable.url;
      audio.defaultPlaybackRate = rate;
      audio.playbackRate = rate;
      await audio.play();
    },
    setPlaybackRate(next) {
      rate = next;
      if (!element) return;
      element.defaultPlaybackRate = next;
      element.playbackRate = next;
    },
    stop() {
      if (element) halt(element);
      releaseUrl();
    },
    onEnded: ended,
  };
}
