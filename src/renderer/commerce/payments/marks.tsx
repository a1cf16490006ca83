import type { CSSProperties } from 'react';
import type { PurchasePayment } from '../../../card-formats/orders/payment.ts';
import {
  paymentNetworkLogos,
  paymentNetworkLogosAlt,
  paymentNetworkOf,
} from '../../chat/cards/images/paymentLogos.ts';
import { svgAddressOf } from '../../chat/cards/images/svgAddress.ts';
import { CardBadgeImage } from '../../chat/cards/images/ZellMarks.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useResolvedTheme } from '../../platform/theme/useResolvedTheme.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import './payments.css';

/** Plain lettering, since the wallets' own artwork needs their licence. Link's fills its mark, which may be 9 px high. */
const linkIn = (ink: string) =>
  svgAddressOf(
    41,
    14,
    `<text x="1" y="12.5" fill="${ink}" font-family="sans-serif" font-size="16" font-weight="700" textLength="39" lengthAdjust="spacingAndGlyphs">link</text>`,
  );
const LINK_WORDMARKS = { light: linkIn('#0b6b45'), dark: linkIn('#35d48f') };
const SHOP_BADGE = svgAddressOf(
  44,
  20,
  '<rect width="44" height="20" rx="4" fill="#5433c6"/><text x="22" y="14.8" fill="#fff" font-family="sans-serif" font-size="14.4" font-weight="700" text-anchor="middle">shop</text>',
);

interface LinkWordmarkProps {
  heightPx: number;
  /** The background that it is drawn on, where that doesn't follow the theme. */
  surface?: 'light' | 'dark';
  style?: CSSProperties;
}

export function LinkWordmark({ heightPx, surface, style }: LinkWordmarkProps) {
  const theme = useResolvedTheme();
  return (
    <img
      src={LINK_WORDMARKS[surface ?? theme]}
      style={style}
      alt=""
      draggable={false}
      height={heightPx}
      width={Math.round((heightPx * 41) / 14)}
    />
  );
}

/** The mark of a card's network. Any other brand gets a plain card, or its name where nothing else shows that. */
export function CardMark({ brand, isNamed = false }: { brand: string; isNamed?: boolean }) {
  const isDark = useResolvedTheme() === 'dark';
  const network = paymentNetworkOf(brand);
  if (!network && isNamed && brand.trim())
    return (
      <KitText truncate>
        <bdi>{brand.trim()}</bdi>
      </KitText>
    );
  if (!network) return <Icon name="credit-card" size="sm" aria-hidden />;
  return (
    <img
      className="tamb-card-mark"
      src={(isDark ? paymentNetworkLogosAlt : paymentNetworkLogos)[network]}
      alt=""
      draggable={false}
    />
  );
}

/** Heights at which their letters look equally large: the badges have a margin of their own. */
const WALLET_MARK_PX = { zell_money: 22, link: 14, shop_pay: 20 };

export function WalletMark({ wallet, heightPx }: { wallet: PurchasePayment['method']; heightPx?: number }) {
  switch (wallet) {
    case 'zell_money':
      return <CardBadgeImage heightPx={heightPx ?? WALLET_MARK_PX.zell_money} />;
    case 'stripe_link':
    case 'link':
      return <LinkWordmark heightPx={heightPx ?? WALLET_MARK_PX.link} />;
    case 'shop_pay': {
      const height = heightPx ?? WALLET_MARK_PX.shop_pay;
      return (
        <img
          src={SHOP_BADGE}
          alt=""
          draggable={false}
          height={height}
          width={Math.round((height * 44) / 20)}
        />
      );
    }
    default:
      return null;
  }
}
