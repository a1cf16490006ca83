import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import './travel.css';

export interface PriceCountdownProps {
  expiresAtMs: number;
  nowMs: number;
  soonMinutes: number;
  goodForText(minutes: number): string;
  expiredText: string;
}

export function PriceCountdown({
  expiresAtMs,
  nowMs,
  soonMinutes,
  goodForText,
  expiredText,
}: PriceCountdownProps) {
  const minutes = Math.ceil((expiresAtMs - nowMs) / 60_000);
  const isExpired = minutes <= 0;
  const running = minutes <= soonMinutes ? 'soon' : 'open';
  return (
    <KitText
      className="tamb-travel-line"
      level="label"
      numeric
      data-price-countdown={isExpired ? 'expired' : running}
    >
      <Icon name={isExpired ? 'exclamation-circle' : 'clock'} size="xs" aria-hidden />
      {isExpired ? expiredText : goodForText(minutes)}
    </KitText>
  );
}
