import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import './orders.css';

interface PriceCountdownProps {
  expiresAtMs: number;
  nowMs: number;
  /** With this many minutes left, it begins to warn. */
  soonMinutes?: number;
  goodForText(minutes: number): string;
  expiredText: string;
}

/** How long a fare can still be had at its price. */
export function PriceCountdown({
  expiresAtMs,
  nowMs,
  soonMinutes = 5,
  goodForText,
  expiredText,
}: PriceCountdownProps) {
  const minutes = Math.ceil((expiresAtMs - nowMs) / 60_000);
  const isExpired = minutes <= 0;
  const running = minutes <= soonMinutes ? 'soon' : 'open';
  return (
    <KitText
      className="tamb-price-countdown"
      level="label"
      numeric
      data-price-countdown={isExpired ? 'expired' : running}
    >
      <Icon name={isExpired ? 'exclamation-circle' : 'clock'} size="xs" aria-hidden />
      {isExpired ? expiredText : goodForText(minutes)}
    </KitText>
  );
}
