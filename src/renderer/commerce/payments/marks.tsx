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

const lettering = (width: number, height: number, letters: string, ink: string, ground = '') =>
  svgAddressOf(
    width,
    height,
    `${ground}<text x="${width / 2}" y="${height * 0.74}" fill="${ink}" font-family="sans-serif" font-size="${height * 0.72}" font-weight="700" text-anchor="middle">${letters}</text>`,
  );

/** Plain lettering, since the wallets' own artwork needs their licence. */
const LINK_WORDMARKS = {
  light: lettering(41, 14, 'link', '#0b6b45'),
  dark: lettering(41, 14, 'link', '#35d48f'),
};
const SHOP_BADGE = lettering(44, 20, 'shop', '#fff', '<rect width="44" height="20" rx="4" fill="#5433c6"/>');

interface LinkWordmarkProps {
  heightPx: number;
  /** What it stands on, where that doesn't follow the theme. */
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

/** The network of a card. Any other brand has a plain card, or its name where that stands nowhere else. */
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

/** So high that their letters look alike: the badges have a margin of their own. */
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
