import type { PurchasePayment } from '../../../card-formats/orders/payment.ts';
import {
  paymentNetworkLogos,
  paymentNetworkLogosAlt,
  paymentNetworkOf,
} from '../../chat/cards/images/paymentLogos.ts';
import { svgAddressOf } from '../../chat/cards/images/svgAddress.ts';
import { CardBadgeImage } from '../../chat/cards/images/ZellMarks.tsx';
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

function LinkWordmark({ heightPx }: { heightPx: number }) {
  const theme = useResolvedTheme();
  return (
    <img
      src={LINK_WORDMARKS[theme]}
      alt=""
      draggable={false}
      height={heightPx}
      width={Math.round((heightPx * 41) / 14)}
    />
  );
}

/** The network of a card, or a plain card for any other brand. */
export function CardMark({ brand }: { brand: string }) {
  const isDark = useResolvedTheme() === 'dark';
  const network = paymentNetworkOf(brand);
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

export function WalletMark({
  wallet,
  heightPx = 14,
}: {
  wallet: PurchasePayment['method'];
  heightPx?: number;
}) {
  switch (wallet) {
    case 'zell_money':
      return <CardBadgeImage heightPx={heightPx} />;
    case 'stripe_link':
    case 'link':
      return <LinkWordmark heightPx={heightPx} />;
    case 'shop_pay':
      return (
        <img
          src={SHOP_BADGE}
          alt=""
          draggable={false}
          height={heightPx}
          width={Math.round((heightPx * 44) / 20)}
        />
      );
    default:
      return null;
  }
}
