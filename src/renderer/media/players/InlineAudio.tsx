import { useEffect, useEffectEvent, useId, useState } from 'react';
import { createRecentlyUsed } from '../../../foundation/recentlyUsed.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { attachmentMeasures } from '../attachmentLayout.ts';
import { FileViewerState } from '../files/FileViewerState.tsx';
import { text } from './messages.ts';
import { useShownMedia } from '../resolution/useShownMedia.ts';
import '../tiles/tiles.css';
import { AudioPlayer, type AudioPlayerProps, type AudioSession } from './AudioPlayer.tsx';
import './players.css';

export interface InlineAudioProps extends Omit<AudioPlayerProps, 'src' | 'waveformSeed' | 'onPlaying'> {
  href: string;
}

/** Where playback of each file stopped, by its address. A look at another chat removes the file's player. */
const sessionOf = createRecentlyUsed<AudioSession>(200);

/** The player that is playing. A file in the chat and in the large view would otherwise be heard twice. */
const playing = createCell<{ session: AudioSession; playerId: string } | null>(null, {
  name: 'playing-audio',
});

/** Shows nothing for a file that can't be played, and calls `onUnavailable`. */
export function InlineAudio({ href, onUnavailable, ...player }: InlineAudioProps) {
  const playerId = useId();
  const session = player.session ?? sessionOf(href, () => ({ currentTime: 0, playbackRate: 1 }));
  const isPlayedElsewhere = useStoreSelector(
    playing,
    (now) => now?.session === session && now.playerId !== playerId,
  );
  const shown = useShownMedia(href);
  const isUnusable = shown.phase === 'failed' || (shown.phase === 'ready' && shown.media.kind !== 'audio');
  const giveUp = useEffectEvent(onUnavailable);
  useEffect(() => {
    if (isUnusable) giveUp();
  }, [isUnusable]);

  if (shown.phase === 'loading')
    return (
      <div
        className="tamb-audio-inline__skeleton"
        data-surface={player.surface}
        style={{ height: attachmentMeasures.chipPx }}
      />
    );
  return isUnusable ? null : (
    <AudioPlayer
      {...player}
      session={session}
      isSuspended={player.isSuspended || isPlayedElsewhere}
      onPlaying={(isPlaying) =>
        playing.update((now) => {
          if (isPlaying) return { session, playerId };
          return now?.playerId === playerId ? null : now;
        })
      }
      src={shown.media.src}
      waveformSeed={href}
      onUnavailable={shown.onError}
    />
  );
}

export function FullscreenAudio(props: Pick<InlineAudioProps, 'href' | 'name' | 'session'>) {
  const say = useTranslate();
  const [failedHref, setFailedHref] = useState<string>();
  if (failedHref === props.href) return <FileViewerState icon="music" title={say(text.audioFailed)} />;
  return (
    <div className="tamb-audio-fullscreen">
      <InlineAudio {...props} surface="fullscreen" onUnavailable={() => setFailedHref(props.href)} />
    </div>
  );
}
