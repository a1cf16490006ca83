import { useState } from 'react';
import type { MarketplaceListing } from '../../../contracts/host/botContents.ts';
import { AvatarMark } from '../../platform/app-kit/avatar/AvatarMark.tsx';
import { avatarColorOf, avatarShapeOf } from '../../../foundation/model/bots/botLooks.ts';
import { KitIconAvatar } from '../../platform/app-kit/avatar/KitAvatar.tsx';
import { usePluginLogos } from '../useConnectors.ts';
import './botListings.css';

/** Pictures that have been shown before: they appear at once, without the plain figure first. */
const loadedSources = new Set<string>();

/** A picture of a fixed size. Until it is there, and where there is none, a plain figure stands in its place. */
function ListingAvatar({ sizePx, src }: { sizePx: number; src: string }) {
  const [loaded, setLoaded] = useState(() => (loadedSources.has(src) ? src : null));
  const noteLoaded = () => {
    loadedSources.add(src);
    setLoaded(src);
  };
  return (
    <span className="tamb-listing-avatar" style={{ width: sizePx, height: sizePx }} aria-hidden>
      <KitIconAvatar icon="person" sizePx={sizePx} />
      {src && (
        <img
          key={src}
          ref={(image) => {
            // A cached picture may have loaded before anybody listened.
            if (image?.complete && image.naturalWidth > 0 && loaded !== src) noteLoaded();
          }}
          src={src}
          alt=""
          draggable={false}
          data-loaded={loaded === src || loadedSources.has(src) || undefined}
          onLoad={noteLoaded}
        />
      )}
    </span>
  );
}

/** The host fetches pictures of others' sites, so that nobody there sees who looks. */
export function BotListingAvatar({ listing, sizePx }: { listing: MarketplaceListing; sizePx: number }) {
  const { slug, avatar } = listing;
  const [picture = ''] = usePluginLogos(avatar.kind === 'image' ? [avatar.url] : []) ?? [];
  if (avatar.kind === 'image') return <ListingAvatar sizePx={sizePx} src={picture} />;
  const look = { id: slug, avatarShape: avatar.shape, avatarColor: avatar.color };
  return (
    <AvatarMark avatarKey={slug} shape={avatarShapeOf(look)} color={avatarColorOf(look)} fillPx={sizePx} />
  );
}
