import { useEffect } from 'react';
import { useLinkOpener } from '../../client/links/linkOpener.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { type Attachment, isOnTheWeb, needsOtherProgram } from '../attachment.ts';
import { cutsMuchOff, singleTileHeight, singleTileWidth } from '../attachmentLayout.ts';
import { useDownload } from '../files/useFileActions.ts';
import { text } from '../messages.ts';
import { text as playerText } from '../players/messages.ts';
import { learnVideoSize, useMediaSizes } from '../resolution/mediaSizes.ts';
import { useShownMedia } from '../resolution/useShownMedia.ts';
import { MediaPicture, useTileRendition } from './MediaImageView.tsx';
import { MediaPlayBadge } from './MediaPlayBadge.tsx';
import './tiles.css';

export interface MediaTileProps {
  attachment: Attachment;
  /** Side of the square that it fills in a group. A tile on its own has its picture's shape. */
  edgePx?: number;
  onOpen(): void;
}

export function MediaTile({ attachment, edgePx, onOpen }: MediaTileProps) {
  const say = useTranslate();
  const openLink = useLinkOpener();
  const download = useDownload();
  const { source, kind, entryId } = attachment;
  const name = attachment.alt || attachment.name;
  const shown = useShownMedia(source, useTileRendition(edgePx));
  const { size, isShownWhole } = useSingleTile(attachment);
  const isAlone = edgePx === undefined;

  const unsizedFilm =
    isAlone && shown.phase === 'ready' && shown.media.kind === 'video' && !attachment.width
      ? shown.media.src
      : null;
  useEffect(() => {
    if (unsizedFilm) void learnVideoSize(unsizedFilm);
  }, [unsizedFilm]);

  const button = {
    type: 'button',
    className: 'tamb-attachment__image-button',
    style: isAlone ? size : undefined,
    'data-whole': (isAlone && isShownWhole) || undefined,
  } as const;
  if (shown.phase !== 'failed')
    return (
      <button
        {...button}
        aria-label={say(kind === 'video' ? playerText.playNamed : text.openNamed, { name })}
        onClick={onOpen}
      >
        <MediaPicture
          shown={shown}
          paint={entryId ? { entryId, presentation: isAlone ? 'standalone' : 'group' } : undefined}
        />
        {kind === 'video' && <MediaPlayBadge size={isAlone ? 'lg' : 'md'} />}
      </button>
    );

  const isLink = isOnTheWeb(source);
  const isForOtherProgram = shown.isUnreadable || needsOtherProgram(source);
  const way = isLink
    ? ({ icon: 'link-external', label: text.open, go: () => openLink(source) } as const)
    : isForOtherProgram
      ? ({
          icon: 'arrow-bracket-to-down',
          label: text.download,
          go: () => void download([attachment]),
        } as const)
      : ({ icon: 'refresh', label: text.tryAgain, go: shown.retry } as const);
  return (
    <button {...button} data-stand-in title={isLink ? source : name} onClick={way.go}>
      <Icon name={way.icon} size="lg" aria-label={say(way.label)} />
      <bdi>{name}</bdi>
      <small>
        {isLink
          ? URL.parse(source)?.hostname
          : say(isForOtherProgram ? text.notAvailable : text.couldNotLoad)}
      </small>
    </button>
  );
}

/** The height of a single tile is known at once; its width waits for the picture. */
function useSingleTile(attachment: Attachment) {
  const [loaded] = useMediaSizes([attachment], 0);
  const facts = attachment.width ? attachment : (loaded ?? {});
  const height = singleTileHeight(attachment);
  const size = { height, width: singleTileWidth(height, facts) };
  return { size, isShownWhole: cutsMuchOff(size, facts) };
}
