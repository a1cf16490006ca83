import { useRef } from 'react';
import type { Hotel, HotelDetailCard, HotelsCard } from '../../../../card-formats/hotels/hotels.ts';
import type { Stay } from '../../../../card-formats/hotels/stay.ts';
import { useLocalAnswer } from '../../../chat/answers/useLocalAnswer.ts';
import { useTravelCardActions } from '../../../chat/cards/actions/useTravelCardActions.ts';
import { hotelStayKey } from '../../../chat/cards/hotels/hotelFacts.ts';
import { HotelRating, nightlyPriceOf } from '../../../chat/cards/hotels/hotelParts.tsx';
import { hotelRatesRequest } from '../../../chat/cards/hotels/hotelRequests.ts';
import { text as hotelText } from '../../../chat/cards/hotels/messages.ts';
import { staySummary } from '../../../chat/cards/hotels/staySummary.ts';
import { CardPicture } from '../../../chat/cards/kit/CardPicture.tsx';
import { joinWithDots, bidiIsolated, priceText } from '../../../chat/cards/travel/resultTexts.ts';
import type { StageProps } from '../../../chat/featureViews.ts';
import { CardStage } from '../../../chat/stage/CardStage.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useReadingFocus } from '../../../platform/behaviours/useReadingFocus.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { Text } from '../../../platform/ui-kit/text/Text.tsx';
import '../../stage-parts/stageParts.css';
import { newestCardBy, useTravelDetail } from '../useTravelDetail.ts';
import { AboutSection } from './AboutSection.tsx';
import { AmenitiesSection } from './AmenitiesSection.tsx';
import { BookingBox } from './BookingBox.tsx';
import { HotelGallery } from './HotelGallery.tsx';
import './hotelStage.css';
import { LocationSection } from './LocationSection.tsx';
import { text } from './messages.ts';
import { chosenRateOf, offeredRatesOf } from './rates.ts';
import { RoomsSection } from './RoomsSection.tsx';

const newestHotelDetail = newestCardBy('hotel_detail', hotelStayKey);

interface ShownHotel {
  hotel: Hotel;
  stay: Stay;
  /** Where the search was, if there was one. */
  place?: string;
}

function shownHotelOf(card: HotelsCard | HotelDetailCard, shownId: string | undefined): ShownHotel {
  if (card.kind === 'hotel_detail') return card;
  const { hotels, search } = card;
  return {
    hotel: hotels.find(({ id }) => id === shownId) ?? hotels[0]!,
    stay: search.stay,
    place: search.place.label,
  };
}

/** One hotel, with what the Bot finds out about its rooms. */
export function HotelStage({ card, at, shownId, onClose }: StageProps<HotelsCard | HotelDetailCard>) {
  const texts = useTexts();
  const { say, locale } = texts;
  const given = shownHotelOf(card, shownId);
  const { stay, place } = given;
  const heading = useRef<HTMLHeadingElement>(null);
  useReadingFocus(heading);
  const itemKey = hotelStayKey(given);
  const detail = useTravelDetail({
    at,
    family: 'hotels',
    area: 'hotel-rates-ask',
    itemKey,
    newestIn: newestHotelDetail,
    request: hotelRatesRequest(given.hotel, stay, texts),
    asksAtOnce: true,
  });
  const hotel = detail.card?.hotel ?? given.hotel;
  const rates = detail.card && offeredRatesOf(detail.card);
  // A user who compares hotels finds the choice in each as they left it.
  const { value: choice, record: choose } = useLocalAnswer('hotel-rate', at.agentId, itemKey);
  const chosen = rates && chosenRateOf(rates, choice);
  const { book } = useTravelCardActions(at.entryId);
  const { dates, nights, guests } = staySummary(stay, texts);
  const nightly = say(hotelText.perNight, {
    price: priceText(nightlyPriceOf(hotel.cheapest, stay), locale),
  });

  return (
    <CardStage
      title={place ? say(text.hotelsIn, { place: bidiIsolated(place) }) : hotel.name}
      subtitle={joinWithDots(dates, nights, guests)}
      arrow={{ label: say(text.back) }}
      onClose={onClose}
    >
      <div className="tamb-hotel-stage">
        <HotelGallery hotel={hotel} />
        <div className="tamb-hotel-stage__columns">
          <div className="tamb-stage-sections">
            <header>
              <div className="tamb-hotel-stage__name">
                <CardPicture url={hotel.logoUrl} size="tile" icon="building" />
                <Text as="h2" ref={heading} tabIndex={-1} size="display" weight="semibold" dir="auto">
                  {hotel.name}
                </Text>
              </div>
              <p className="tamb-stage-price">
                <KitText level="heading2">{nightly}</KitText>
                {hotel.reviewScore !== undefined && (
                  <KitText level="heading2" weight="regular" color="tertiary">
                    <HotelRating score={hotel.reviewScore} />
                  </KitText>
                )}
              </p>
            </header>
            <RoomsSection
              {...{ hotel, stay, detail, rates, chosen }}
              onChoose={(id) => {
                const picked = rates?.find(({ rate }) => rate.id === id);
                if (picked) choose(picked);
              }}
            />
            <AmenitiesSection hotel={hotel} />
          </div>
          <div className="tamb-stage-sections">
            <BookingBox
              {...{ at, hotel, stay, chosen }}
              mustChoose={!chosen && !!rates?.length}
              sender={book?.kind === 'agent' && !detail.isStale ? book.send : null}
              onAsked={onClose}
            />
            <LocationSection hotel={hotel} />
            <AboutSection hotel={hotel} />
          </div>
        </div>
      </div>
    </CardStage>
  );
}
