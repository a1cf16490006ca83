import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useNowMs } from '../../platform/timing/useNowMs.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';
import './orders.css';

const SOON_MINUTES = 5;

/** How long a fare can still be had at its price. */
export function PriceCountdown({ expiresAtMs }: { expiresAtMs: number }) {
  const say = useTranslate();
  const minutes = Math.ceil((expiresAtMs - useNowMs()) / 60_000);
  const isExpired = minutes <= 0;
  const running = minutes <= SOON_MINUTES ? 'soon' : 'open';
  return (
    <KitText
      className="tamb-price-countdown"
      level="label"
      numeric
      data-price-countdown={isExpired ? 'expired' : running}
    >
      <Icon name={isExpired ? 'exclamation-circle' : 'clock'} size="xs" aria-hidden />
      {isExpired ? say(text.priceExpired) : say(text.priceHolds, { minutes })}
    </KitText>
  );
}
