import { HOTEL_LIMITS } from '../../../../card-formats/hotels/hotelLimits.ts';
import { type Hotel, type HotelDetailCard, hasListingPrice } from '../../../../card-formats/hotels/hotels.ts';
import { nightsOf, type Stay } from '../../../../card-formats/hotels/stay.ts';
import type { TravelMoney } from '../../../../card-formats/money/money.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { ratingText } from '../../../platform/messages/dateTexts.ts';
import { useTexts, useTranslate } from '../../../platform/messages/useTranslate.ts';
import { priceText } from '../travel/resultTexts.ts';
import { text } from './messages.ts';

export const nightlyPriceOf = ({ total, perNight }: Hotel['cheapest'], stay: Stay): TravelMoney =>
  perNight ?? { minor: Math.round(total.minor / nightsOf(stay)), currency: total.currency };

export function HotelRating({ score }: { score: number }) {
  const { say, locale } = useTexts();
  const shown = ratingText(score, locale);
  const outOf = HOTEL_LIMITS.maxReviewScore.toLocaleString(locale);
  return (
    <span role="img" aria-label={say(text.rating, { score: shown, outOf })}>
      ★ {shown}
    </span>
  );
}

export function NightlyPriceLine({ hotel, stay }: { hotel: Hotel; stay: Stay }) {
  const { say, locale } = useTexts();
  return (
    <KitText level="label" color="secondary" truncate>
      {say(text.perNight, { price: priceText(nightlyPriceOf(hotel.cheapest, stay), locale) })}
      {hotel.reviewScore !== undefined && (
        <>
          {' · '}
          <HotelRating score={hotel.reviewScore} />
        </>
      )}
    </KitText>
  );
}

export interface HotelPriceSummaryProps {
  card: HotelDetailCard;
  /** Absent when no rate is left. */
  lowestTotal: string | undefined;
  roomCount: number;
}

export function HotelPriceSummary({ card: { hotel }, lowestTotal, roomCount }: HotelPriceSummaryProps) {
  const { say, locale } = useTexts();
  const summary = () => {
    if (hasListingPrice(hotel))
      return say(text.listingPrice, { googleTotal: priceText(hotel.cheapest.total, locale) });
    return lowestTotal === undefined ? say(text.noRooms) : say(text.roomTypes, { roomCount, lowestTotal });
  };
  return (
    <KitText weight="medium" truncate>
      {summary()}
    </KitText>
  );
}

export type HotelsView = 'map' | 'grid';

export function MapGridToggle({
  view,
  onViewChange,
}: {
  view: HotelsView;
  onViewChange(view: HotelsView): void;
}) {
  const say = useTranslate();
  const other = view === 'map' ? 'grid' : 'map';
  return (
    <Button variant="secondary" leadingIcon={other} onClick={() => onViewChange(other)}>
      {say(other === 'grid' ? text.showGrid : text.showMap)}
    </Button>
  );
}
