import { type ReactNode, useContext, useEffect, useId, useState } from 'react';
import { looksLikeWebAddress, shortWebAddress } from '../../../foundation/model/links/webAddress.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { KitRow } from '../../platform/app-kit/rows/KitRow.tsx';
import '../../platform/app-kit/surface/card.css';
import { useDestinationHintHandlers } from './destinationHint.tsx';
import { FaviconImage } from './favicons.tsx';
import './linkCard.css';
import { LINK_CARD_PX } from './linkItems.ts';
import { LinkPreviewsContext } from './linkPreviewFacts.ts';
import './linkTile.css';
import { useOptionalStore } from './useOptionalStore.ts';
import { useOutsideLink } from './useOutsideLink.ts';

export interface LinkCardProps {
  url: string;
  /** The page that is read for the preview. */
  previewUrl?: string;
  title?: string | undefined;
  trailing?: ReactNode;
  isTrailingPinned?: boolean;
}

/** Has one height, whatever the preview brings. Its second line begins with the host that it really opens. */
export function LinkCard({ url, previewUrl = url, title, trailing, isTrailingPinned }: LinkCardProps) {
  const titleId = useId();
  const store = useContext(LinkPreviewsContext)?.linkMetadata;
  const state = useOptionalStore(store?.stateFor(previewUrl));
  const anchor = { ...useOutsideLink(url), ...useDestinationHintHandlers(url) };
  const [brokenImage, setBrokenImage] = useState<string | null>(null);
  useEffect(() => store?.load(previewUrl), [store, previewUrl]);

  const preview = state ? shownValue(state) : undefined;
  const src = preview?.imageDataUrl !== brokenImage && preview?.imageDataUrl;
  const tile: ThumbnailTile = src
    ? { kind: 'image', src, onError: () => setBrokenImage(src) }
    : { kind: 'placeholder' };
  const favicon = preview?.siteIconDataUrl ?? preview?.faviconDataUrl;
  const name = [title, preview?.title].find((one) => one && !looksLikeWebAddress(one));
  const host = URL.parse(url)?.host.replace(/^www\./, '');
  return (
    <article
      className="tamb-kit-card tamb-link-card"
      style={{ height: LINK_CARD_PX }}
      aria-labelledby={titleId}
    >
      <a {...anchor}>
        <KitRow
          icon={<LinkCardFaviconThumbnail tile={tile} url={previewUrl} favicon={favicon} />}
          title={name ?? shortWebAddress(url)}
          titleId={titleId}
          detail={[host, !trailing && preview?.description].filter(Boolean).join(' · ')}
          trailing={trailing}
          isTrailingPinned={isTrailingPinned}
          copyDir="auto"
        />
      </a>
    </article>
  );
}

export type ThumbnailTile = { kind: 'image'; src: string; onError(): void } | { kind: 'placeholder' };

interface ThumbnailProps {
  tile: ThumbnailTile;
  url: string;
}

const LinkCardFaviconThumbnail = ({
  tile,
  url,
  favicon,
}: ThumbnailProps & { favicon: string | null | undefined }) => (
  <span className="tamb-link-tile" aria-hidden data-in-card>
    {tile.kind === 'image' ? (
      <img className="tamb-link-tile__image" src={tile.src} alt="" draggable={false} onError={tile.onError} />
    ) : (
      <FaviconImage src={favicon} url={url} size="lg" />
    )}
  </span>
);
