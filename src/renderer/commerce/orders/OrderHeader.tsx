import type { ReactNode } from 'react';
import { type Order, siteOfOrder } from '../../../card-formats/orders/order.ts';
import { visibleLineOf } from '../../chat/answers/visibleText.ts';
import { CardPicture } from '../../chat/cards/kit/CardPicture.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { SiteMark } from '../vault/logins/SiteMark.tsx';
import './orders.css';

/** Who is paid. The site is never cut off: its end is what tells it from another. */
export function OrderHeader({ order, trailing }: { order: Order; trailing?: ReactNode }) {
  const { name, logoUrl } = order.merchant;
  // Each of several payments names its own site.
  const site = order.bulkPayments ? '' : siteOfOrder(order);
  return (
    <header className="tamb-checkout__head">
      {logoUrl ? (
        <CardPicture url={logoUrl} size="tile" icon="package" />
      ) : (
        <SiteMark host={site} variant="tile" />
      )}
      <span className="tamb-checkout__words">
        <KitText as="h3" level="heading3">
          <bdi>{visibleLineOf(name)}</bdi>
        </KitText>
        {site && (
          <KitText level="label" color="tertiary" dir="ltr">
            {site}
          </KitText>
        )}
      </span>
      {trailing}
    </header>
  );
}
