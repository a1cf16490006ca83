import { useContext, useEffect, useRef, useState } from 'react';
import { fileKindOf } from '../../../foundation/model/files/fileKinds.ts';
import { looksLikeWebAddress, shortWebAddress } from '../../../foundation/model/links/webAddress.ts';
import { LinkPreviewsContext, useLinkPreviewRecord } from '../../chat/links/linkPreviewFacts.ts';
import { LinkTile } from '../../chat/links/LinkTile.tsx';
import { type PageLink, usePageDialog, usePageLink } from '../../chat/links/pageLinks.tsx';
import { watchLinkPreviewSettle } from '../../chat/links/reportPreviewWait.ts';
import { useLinkOpener } from '../../client/links/linkOpener.ts';
import { useDownload } from '../../media/files/useFileActions.ts';
import { MediaImageView } from '../../media/tiles/MediaImageView.tsx';
import { FileKindIcon } from '../../platform/app-kit/icons/FileKindIcon.tsx';
import { KitMenu } from '../../platform/app-kit/floating/KitMenu.tsx';
import { writeClipboard } from '../../platform/clipboard/writeClipboard.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useResolvedTheme } from '../../platform/theme/useResolvedTheme.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import type { LibraryMediaItem } from '../media/collectMedia.ts';
import { text as sharedText } from '../messages.ts';
import { text } from './messages.ts';
import type { ItemOfKind } from './LibraryItemRow.tsx';
import { LibraryRow } from './LibraryRow.tsx';

export function MediaRow({ item }: { item: ItemOfKind<'media'> }) {
  const media = item.item;
  const page = usePageLink(media.kind === 'link' ? media.url : '');
  if (media.kind === 'link' && page) return <PageLinkRow item={item} page={page} url={media.url} />;
  return media.kind === 'link' ? (
    <LinkRow item={item} url={media.url} />
  ) : (
    <FileRow item={item} file={media} />
  );
}

export const FileLead = ({ name }: { name: string }) => {
  const kind = fileKindOf(name);
  return <FileKindIcon kind={kind === 'unknown' ? 'generic' : kind} size={28} />;
};

function FileRow(props: { item: ItemOfKind<'media'>; file: Exclude<LibraryMediaItem, { kind: 'link' }> }) {
  const { item, file } = props;
  const say = useTranslate();
  const download = useDownload();
  return (
    <LibraryRow
      item={item}
      name={file.name}
      lead={file.kind === 'file' ? <FileLead name={file.name} /> : <MediaThumbnail media={file} />}
      actions={
        <KitMenu.Item
          leading={<Icon name="arrow-bracket-to-down" />}
          onSelect={() => reportOutcome('library-media', download([file]))}
        >
          {say(text.download)}
        </KitMenu.Item>
      }
    />
  );
}

/** Asks for a picture of the size in which it is shown, once that is known. */
function MediaThumbnail({ media }: { media: { kind: 'image' | 'video' | 'file'; source: string } }) {
  const box = useRef<HTMLSpanElement>(null);
  const [widthPx, setWidthPx] = useState(0);
  useEffect(() => {
    if (!box.current) return undefined;
    const observer = new ResizeObserver((sizes) => setWidthPx(sizes.at(-1)?.contentRect.width ?? 0));
    observer.observe(box.current);
    return () => observer.disconnect();
  }, []);
  return (
    <span ref={box} className="tamb-library__thumb">
      {media.kind === 'video' ? (
        <>
          <MediaImageView source={media.source} />
          <Icon name="play" variant="filled" size={12} data-video-thumb-mark />
        </>
      ) : (
        widthPx > 0 && <MediaImageView source={media.source} sizePx={widthPx} />
      )}
    </span>
  );
}

/** A page that isn't the user's own, or couldn't be looked up. It opens in the app all the same. */
function PageLinkRow({ item, page, url }: { item: ItemOfKind<'media'>; page: PageLink; url: string }) {
  const dialog = usePageDialog(page, 'library');
  const open = () => {
    const { activeElement } = document;
    if (activeElement instanceof HTMLElement) dialog.open(activeElement);
  };
  return (
    <>
      <LibraryRow
        item={item}
        name={page.title || shortWebAddress(url)}
        lead={<FileKindIcon kind={page.kind} size={28} />}
        onOpen={open}
      />
      {dialog.portal}
    </>
  );
}

function LinkRow({ item, url }: { item: ItemOfKind<'media'>; url: string }) {
  const say = useTranslate();
  const openLink = useLinkOpener();
  const previews = useContext(LinkPreviewsContext);
  const known = useLinkPreviewRecord(url);
  const isPlated = useResolvedTheme() === 'dark';
  useEffect(() => {
    if (!previews) return undefined;
    const endWatch = watchLinkPreviewSettle(previews, url, 'row');
    previews.linkMetadata.loadText(url);
    return endWatch;
  }, [previews, url]);

  const address = shortWebAddress(url);
  const name = known?.title && !looksLikeWebAddress(known.title) ? known.title : address;
  const icon = known?.siteIconDataUrl ?? known?.faviconDataUrl;
  const host = URL.parse(url)?.host.replace(/^www\./, '');
  return (
    <LibraryRow
      item={item}
      name={name}
      tooltip={url}
      lead={
        icon ? (
          <LinkTile tile={{ kind: 'favicon', src: icon, isPlated }} />
        ) : (
          <FileKindIcon kind="link" size={28} />
        )
      }
      {...(name !== address && host && { meta: host })}
      onOpen={() => openLink(url)}
      actions={<CopyLinkItem url={url} label={say(sharedText.copyLink)} />}
    />
  );
}

export const CopyLinkItem = ({ url, label }: { url: string; label: string }) => (
  <KitMenu.Item
    leading={<Icon name="link" />}
    onSelect={() => reportOutcome('library-media', writeClipboard(url))}
  >
    {label}
  </KitMenu.Item>
);
