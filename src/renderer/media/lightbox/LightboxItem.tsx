import { type RefObject, useImperativeHandle, useRef, useState } from 'react';
import type { ImageRendition } from '../../../contracts/host/imageRendition.ts';
import {
  mediaLoadStatuses,
  useCloudAgentArtifactStages,
} from '../../client/cloud-agents/useArtifactStages.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { usePanZoom } from '../../platform/app-kit/pan-zoom/usePanZoom.ts';
import { FITTED_UP_TO } from '../../platform/app-kit/pan-zoom/zoom.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { needsOtherProgram } from '../attachment.ts';
import { FileViewerLoading, FileViewerState } from '../files/FileViewerState.tsx';
import { useDownload } from '../files/useFileActions.ts';
import { text as sharedText } from '../messages.ts';
import { LightboxToolbar } from './LightboxToolbar.tsx';
import { text } from './messages.ts';
import { AudioPlayer } from '../players/AudioPlayer.tsx';
import { FullscreenAudio } from '../players/InlineAudio.tsx';
import { VideoPlayer } from '../players/VideoPlayer.tsx';
import { lightboxRenditionFor } from '../resolution/renditionChoice.ts';
import type { ReadyMedia } from '../resolution/mediaCaches.ts';
import { useReadyTile } from '../resolution/useResolvedMedia.ts';
import { preferStandIn, useShownMedia } from '../resolution/useShownMedia.ts';
import { MediaPicture } from '../tiles/MediaImageView.tsx';
import './lightbox.css';

export interface LightboxItemProps {
  source: string;
  name: string;
  downloadName: string;
  autoPlay: boolean;
  /** Gets the keys first, and prevents the default of those that it takes. */
  keysRef: RefObject<((event: KeyboardEvent) => void) | null>;
  onClose(): void;
}

const sizeOf = (media: ReadyMedia | null | undefined) =>
  media?.width && media.height ? { width: media.width, height: media.height } : null;

/** A tile that is at hand tells the picture's shape, and may even be large enough. */
function useLightboxRendition(source: string, zoom: number): ImageRendition {
  const tile = useReadyTile(source);
  const [asked, setAsked] = useState<ImageRendition>();
  const image = sizeOf(tile?.media);
  const box = { width: innerWidth * devicePixelRatio * zoom, height: innerHeight * devicePixelRatio * zoom };
  const next =
    image && asked !== 'preview' ? lightboxRenditionFor(box, image, tile?.rendition, asked) : 'preview';
  if (next !== asked) setAsked(next);
  return next;
}

export function LightboxItem({ source, name, downloadName, autoPlay, keysRef, onClose }: LightboxItemProps) {
  const say = useTranslate();
  const download = useDownload();
  const [contentSize, setContentSize] = useState({ width: 800, height: 600 });
  const { transform, zoom, isDragging, zoomBy, onKeyDown, viewportProps } = usePanZoom({
    contentSize,
    isSelectable: false,
    canvasClass: 'tamb-lightbox__canvas',
    onDismiss: onClose,
  });
  const shown = preferStandIn(useShownMedia(source, useLightboxRendition(source, zoom)));
  const agentId = useStoreSelector(useClient().selection.snapshots, ({ currentAgentId }) => currentAgentId);
  useCloudAgentArtifactStages(agentId ?? undefined, source, mediaLoadStatuses[shown.phase]);
  const media = shown.phase === 'ready' ? shown.media : shown.phase === 'loading' ? shown.standIn : null;
  const size = sizeOf(media);
  if (size && (size.width !== contentSize.width || size.height !== contentSize.height)) setContentSize(size);

  const isImage = media?.kind === 'image';
  const toggleFilm = useRef<(() => void) | null>(null);
  useImperativeHandle(keysRef, () => (event) => {
    const isOnButton = event.target instanceof Element && event.target.closest('button') !== null;
    if (event.key === ' ' && toggleFilm.current && !isOnButton) {
      event.preventDefault();
      if (!event.repeat) toggleFilm.current();
    }
    // The arrows move a picture that is larger than fitted.
    if (isImage && (zoom > FITTED_UP_TO || !event.key.startsWith('Arrow'))) onKeyDown(event);
  });

  const [unseenSource, setUnseenSource] = useState<string>();
  const save = () => void download([{ source, name: downloadName }]);

  function content() {
    const isUnreadable = shown.phase === 'failed' && (shown.isUnreadable || needsOtherProgram(source));
    if (isUnreadable)
      return (
        <FileViewerState
          icon="exclamation-circle"
          title={say(text.notShown)}
          detail={say(text.downloadInstead)}
          action={<Button onClick={save}>{say(sharedText.download)}</Button>}
        />
      );
    if (shown.phase === 'failed') {
      const action = <Button onClick={shown.retry}>{say(sharedText.tryAgain)}</Button>;
      return (
        <FileViewerState
          icon="exclamation-circle"
          title={say(text.notShown)}
          detail={say(text.notShownDetail)}
          action={action}
        />
      );
    }
    if (isImage) {
      const { x, y, scale } = transform;
      return (
        <div {...viewportProps} className="tamb-lightbox__stage" data-dragging={isDragging || undefined}>
          <div
            className="tamb-lightbox__canvas"
            role="img"
            aria-label={name}
            style={{ left: x, top: y, width: contentSize.width * scale, height: contentSize.height * scale }}
          >
            <MediaPicture shown={shown} />
          </div>
        </div>
      );
    }
    if (shown.phase === 'loading') return <FileViewerLoading label={say(text.loading)} />;
    if (shown.media.kind === 'audio') return <FullscreenAudio href={source} name={name} />;
    if (unseenSource === source)
      return (
        <FileViewerState
          icon="music"
          title={say(text.noPicture)}
          action={
            <>
              <AudioPlayer
                src={shown.media.src}
                waveformSeed={source}
                name={name}
                surface="fullscreen"
                onUnavailable={shown.onError}
              />
              <Button onClick={save}>{say(sharedText.download)}</Button>
            </>
          }
        />
      );
    return (
      <VideoPlayer
        src={shown.media.src}
        {...{ name, autoPlay }}
        toggleRef={toggleFilm}
        onError={shown.onError}
        onUnseen={() => setUnseenSource(source)}
      />
    );
  }

  return (
    <>
      {content()}
      <LightboxToolbar {...{ source, downloadName, isImage, zoomBy, onClose }} onDownload={save} />
    </>
  );
}
