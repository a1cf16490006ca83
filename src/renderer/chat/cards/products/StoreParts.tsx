import type { CSSProperties } from 'react';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { SiteIcon } from '../../links/favicons.tsx';
import type { ProductView } from '../shopping/shoppingFacts.ts';
import './products.css';

export interface StoreLogoProps {
  store: ProductView['store'];
  size?: 'sm' | 'lg';
}

/** The store's own logo, or else the icon of its site, if it names one. */
export const StoreLogo = ({ store: { logoUrl, siteUrl }, size = 'sm' }: StoreLogoProps) =>
  (logoUrl || siteUrl) && (
    <span className="tamb-store-logo" data-size={size} data-framed={!logoUrl || undefined} aria-hidden>
      {logoUrl ? (
        <img src={logoUrl} alt="" draggable={false} referrerPolicy="no-referrer" />
      ) : (
        <SiteIcon url={siteUrl} size={size} />
      )}
    </span>
  );

/** Where an offer leads, for users who don't know the store by its name. */
export function OfferHost({
  offer,
  id,
  style,
}: {
  offer: { url: string };
  id?: string;
  style?: CSSProperties;
}) {
  const host = URL.parse(offer.url)?.host.replace(/^www\./, '');
  return (
    host && (
      <KitText id={id} style={style} level="body2" color="tertiary" dir="ltr" truncate>
        {host}
      </KitText>
    )
  );
}
