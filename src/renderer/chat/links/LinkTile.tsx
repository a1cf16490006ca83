import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import type { IconName } from '../../platform/ui-kit/icon/namedIcons.ts';
import './favicons.css';
import './linkTile.css';

export type LinkTileFace =
  { kind: 'image'; src: string } | { kind: 'favicon'; src: string; isPlated: boolean } | { kind: 'globe' };

interface Placed {
  isInCard?: boolean;
}

/** Stands for a link where there is little room. */
export const LinkTile = ({ tile, isInCard }: Placed & { tile: LinkTileFace }) => (
  <span
    className="tamb-link-tile"
    aria-hidden
    data-tile={tile.kind}
    data-variant="link"
    data-in-card={isInCard || undefined}
  >
    <LinkTileContent tile={tile} />
  </span>
);

function LinkTileContent({ tile }: { tile: LinkTileFace }) {
  if (tile.kind === 'globe') return <Icon name="globe" size={20} />;
  const look =
    tile.kind === 'image'
      ? { className: 'tamb-link-tile__image' }
      : { className: 'tamb-favicon-mark', width: 20, height: 20, 'data-plated': tile.isPlated || undefined };
  return <img {...look} src={tile.src} alt="" draggable={false} />;
}

const LinkTileLine = ({ isHalf, isInCard }: Placed & { isHalf?: boolean }) => (
  <span
    className="tamb-link-tile-line"
    data-half={isHalf || undefined}
    data-in-card={isInCard || undefined}
  />
);

/** Stands in the place of text that is still loading. */
export const LinkTileLines = ({ isInCard }: Placed) => (
  <span className="tamb-link-tile-lines" aria-hidden>
    <LinkTileLine isInCard={isInCard} />
    <LinkTileLine isInCard={isInCard} isHalf />
  </span>
);

export const FileTileGlyph = ({ name }: { name: IconName }) => (
  <span className="tamb-file-tile-glyph" aria-hidden>
    <Icon name={name} size={28} />
  </span>
);
