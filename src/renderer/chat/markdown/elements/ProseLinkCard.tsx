import { shortWebAddress } from '../../../../foundation/model/links/webAddress.ts';
import { LinkAnchor } from '../../links/LinkAnchor.tsx';
import { LinkFavicon } from '../../links/LinkFavicon.tsx';
import type { ProseCard } from '../steps/linkCards.ts';

export function ProseLinkCard({ url, title }: ProseCard) {
  const address = shortWebAddress(url);
  return (
    <LinkAnchor href={url} anchorStyle="card">
      <LinkFavicon href={url} />
      <span>{title}</span>
      {address !== title && <small data-copy-skip="">{address}</small>}
    </LinkAnchor>
  );
}
