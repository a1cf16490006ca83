import { type Hotel, type HotelDetailCard, hasListingPrice } from '../../../../card-formats/hotels/hotels.ts';
import type { Stay } from '../../../../card-formats/hotels/stay.ts';
import { text as hotelText } from '../../../chat/cards/hotels/messages.ts';
import { staySummary } from '../../../chat/cards/hotels/staySummary.ts';
import { cancellationText } from '../../../chat/cards/order-outcomes/stayTexts.ts';
import { text as travelText } from '../../../chat/cards/travel/messages.ts';
import { joinWithDots, priceText } from '../../../chat/cards/travel/resultTexts.ts';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { Radio, RadioGroup } from '../../../platform/ui-kit/choices/Radio.tsx';
import { CheckingText } from '../../stage-parts/CheckingText.tsx';
import { StageSection } from '../../stage-parts/StageSection.tsx';
import type { useTravelDetail } from '../useTravelDetail.ts';
import { text } from './messages.ts';
import type { OfferedRate } from './rates.ts';

interface RoomsSectionProps {
  hotel: Hotel;
  stay: Stay;
  detail: ReturnType<typeof useTravelDetail<HotelDetailCard>>;
  rates: readonly OfferedRate[] | undefined;
  chosen: OfferedRate | undefined;
  onChoose(rateId: string): void;
}

export function RoomsSection({ hotel, stay, detail, rates, chosen, onChoose }: RoomsSectionProps) {
  const { say, locale } = useTexts();
  const { isChecking, isStale, hasFailed, ask } = detail;
  const checking = (
    <CheckingText isAnnounced data-hotel-checking>
      {say(hasListingPrice(hotel) ? text.checkingPrices : text.checkingRates)}
    </CheckingText>
  );
  return (
    <StageSection heading={say(hotelText.rooms)} data-hotel-section="rooms">
      {isChecking && checking}
      {!rates && !isChecking && <KitText as="p">{say(text.notChecked)}</KitText>}
      {rates?.length === 0 && (
        <KitText as="p">
          {/* A listed price says nothing about what is left. */}
          {hasListingPrice(hotel)
            ? say(hotelText.listingPrice, { googleTotal: priceText(hotel.cheapest.total, locale) })
            : say(text.noRooms)}
        </KitText>
      )}
      {isStale && !isChecking && (
        <KitText as="p" color="secondary">
          {say(travelText.pricesMayHaveChanged)}
        </KitText>
      )}
      {hasFailed && (
        <KitText as="p" role="alert" color="red">
          {say(text.notAsked)}
        </KitText>
      )}
      {ask && !isChecking && (!rates || isStale) && (
        <div>
          <Button leadingIcon="refresh" onClick={ask}>
            {say(isStale ? travelText.refreshPrices : text.check)}
          </Button>
        </div>
      )}
      {rates && rates.length > 0 && <RateList {...{ stay, rates, chosen, onChoose }} />}
    </StageSection>
  );
}

function RateList({
  stay,
  rates,
  chosen,
  onChoose,
}: Pick<RoomsSectionProps, 'stay' | 'chosen' | 'onChoose'> & { rates: readonly OfferedRate[] }) {
  const texts = useTexts();
  const { say, locale } = texts;
  const { nights } = staySummary(stay, texts);
  return (
    <RadioGroup
      className="tamb-hotel-rates tamb-kit-card"
      aria-label={say(text.roomsAndRates)}
      value={chosen?.rate.id ?? null}
      onValueChange={(id) => onChoose(id as string)}
    >
      {rates.map(({ room, rate }) => (
        <label key={rate.id} data-chosen={rate === chosen?.rate || undefined}>
          <Radio value={rate.id} />
          <span>
            <KitText weight="medium">
              <bdi>{room.name}</bdi>
            </KitText>
            <KitText level="label" color="tertiary">
              {joinWithDots(
                ...(room.beds ?? []).map(({ type, count }) =>
                  say(hotelText.beds, { type, count: count.toLocaleString(locale) }),
                ),
                say(hotelText[rate.board]),
                cancellationText(rate, texts),
              )}
            </KitText>
          </span>
          <span>
            <KitText weight="medium" numeric>
              {priceText(rate.price.total, locale)}
            </KitText>
            <KitText level="label" color="tertiary">
              {nights}
            </KitText>
          </span>
        </label>
      ))}
    </RadioGroup>
  );
}
