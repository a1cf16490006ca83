import { type MouseEvent, useContext, useEffect, useState } from 'react';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import type { PreviewedLink } from './classifyHover.ts';
import { FaviconImage } from './favicons.tsx';
import type { HoverDetail } from './LinkHoverPreview.tsx';
import './linkHoverCard.css';
import { LinkPreviewsContext } from './linkPreviewFacts.ts';
import { LinkTileLines } from './LinkTile.tsx';
import { watchLinkPreviewSettle } from './reportPreviewWait.ts';
import { useOptionalStore } from './useOptionalStore.ts';
import { useOutsideLink } from './useOutsideLink.ts';

export interface LinkHoverPreviewCardProps extends PreviewedLink {
  detail: HoverDetail | undefined;
  close(): void;
}

export function LinkHoverPreviewCard({ url, hostname, path, detail = {}, close }: LinkHoverPreviewCardProps) {
  const previews = useContext(LinkPreviewsContext);
  const state = useOptionalStore(previews?.linkMetadata.stateFor(url, 'source'));
  const anchor = useOutsideLink(url, close);
  const [brokenImage, setBrokenImage] = useState<string | null>(null);
  useEffect(() => {
    if (!previews) return;
    const endWatch = watchLinkPreviewSettle(previews, url, 'hover', 'source');
    previews.linkMetadata.load(url, 'source');
    return endWatch;
  }, [previews, url]);

  const preview = state ? shownValue(state) : undefined;
  const phase = state?.status !== 'loading' ? 'settled' : preview ? 'awaiting-image' : 'loading';
  const title = detail.knownTitle || preview?.title;
  const image = preview?.imageDataUrl !== brokenImage && preview?.imageDataUrl;
  const openOwnersWay = (event: MouseEvent) => {
    event.preventDefault();
    close();
    detail.open?.();
  };
  return (
    <>
      <a
        {...anchor}
        onClick={detail.open ? openOwnersWay : anchor.onClick}
        className="tamb-link-hover-card"
        data-phase={phase}
        aria-busy={phase !== 'settled'}
      >
        {image && <img src={image} alt="" draggable={false} onError={() => setBrokenImage(image)} />}
        <span className="tamb-link-hover-card__words">
          {phase === 'loading' && !title && <LinkTileLines isInCard />}
          {title && (
            <KitText weight="medium" dir="auto" data-lines="2">
              {title}
            </KitText>
          )}
          {preview?.description && (
            <KitText level="label" dir="auto" data-lines="3" className="tamb-link-hover-card__aside">
              {preview.description}
            </KitText>
          )}
          {detail.line && <KitText level="label">{detail.line}</KitText>}
          {/* The address comes from the link itself, since a page may lie about who it is. */}
          <KitText level="label" className="tamb-link-hover-card__address" dir="ltr">
            <FaviconImage src={preview?.faviconDataUrl} url={url} size="sm" />
            <span>{hostname.replace(/^www\./, '')}</span>
            <span>{path}</span>
          </KitText>
        </span>
      </a>
      {detail.readStatus && (
        <KitText as="p" level="caption" className="tamb-link-hover-card__status">
          {detail.readStatus}
        </KitText>
      )}
    </>
  );
}
