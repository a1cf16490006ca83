import type { Ref } from 'react';
import type { Stay } from '../../../../card-formats/hotels/stay.ts';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { useFeatureViews } from '../../featureViews.ts';
import { useCardStage } from '../../stage/useCardStage.tsx';
import { CardFollowUpBar } from '../actions/CardFollowUpBar.tsx';
import { useShowMore } from '../actions/useShowMore.ts';
import type { ResultCardProps } from '../cardKind.ts';
import { type OfferedRoom, offeredRoomsOf } from './hotelFacts.ts';
import { CardFooter, CardFrame, CardHeader, CardLine, CardSection } from '../kit/CardFrame.tsx';
import { CardLinkButton } from '../kit/CardLinkButton.tsx';
import { CardPicture } from '../kit/CardPicture.tsx';
import { CardRow, CardRows } from '../kit/CardRows.tsx';
import { cancellationText } from '../order-outcomes/stayTexts.ts';
import { text as travelText } from '../travel/messages.ts';
import '../travel/results.css';
import { joinWithDots, priceText } from '../travel/resultTexts.ts';
import { usePriceState } from '../travel/usePriceState.ts';
import { HotelPriceSummary, HotelRating, nightlyPriceOf } from './hotelParts.tsx';
import { hotelRatesRequest } from './hotelRequests.ts';
import { text } from './messages.ts';
import { staySummary } from './staySummary.ts';

const GALLERY_PHOTOS = 3;
const FEW_ROOMS = 3;

export default function HotelDetailCard(props: ResultCardProps<'hotel_detail'>) {
  const { card, at } = props;
  const { hotel, stay } = card;
  const texts = useTexts();
  const { say, locale } = texts;
  const { ask, isStale, showsRefresh } = usePriceState(props);
  const rooms = offeredRoomsOf(card);
  const { shown, focus, showMore } = useShowMore(rooms, at);
  const { HotelStage } = useFeatureViews();
  const stage = useCardStage<null>();
  const { dates, nights, guests } = staySummary(stay, texts);
  const lowestTotal = rooms[0] && priceText(rooms[0].lowest.price.total, locale);

  return (
    <>
      <CardFrame label={hotel.name}>
        {hotel.photos.length > 0 && (
          <div className="tamb-travel-gallery">
            {hotel.photos.slice(0, GALLERY_PHOTOS).map((url, index) => (
              <CardPicture key={index} url={url} icon="building" size="fill" />
            ))}
          </div>
        )}
        <CardHeader
          title={hotel.name}
          subtitle={
            joinWithDots(!!hotel.starRating && say(text.stars, { stars: hotel.starRating }), hotel.address) ||
            say(text.hotel)
          }
          trailing={
            hotel.reviewScore !== undefined && (
              <KitText weight="medium">
                <HotelRating score={hotel.reviewScore} />
              </KitText>
            )
          }
        />
        <CardSection>
          <div className="tamb-travel-lines">
            <HotelPriceSummary card={card} lowestTotal={lowestTotal} roomCount={rooms.length} />
            <CardLine>
              {joinWithDots(isStale && say(travelText.pricesMayHaveChanged), dates, nights, guests)}
            </CardLine>
          </div>
        </CardSection>
        {rooms.length > 0 && (
          <CardRows label={say(text.rooms)}>
            {shown.map((room) => (
              <RoomRow key={room.id} nameRef={focus.tileRef(room.id)} room={room} stay={stay} />
            ))}
          </CardRows>
        )}
        <CardFooter>
          <Button onClick={({ currentTarget }) => stage.open(null, currentTarget)}>
            {say(rooms.length > 0 ? text.chooseRoom : text.seeHotel)}
          </Button>
          {hotel.website && (
            <CardLinkButton url={hotel.website} variant="secondary">
              {say(text.website)}
            </CardLinkButton>
          )}
        </CardFooter>
      </CardFrame>
      <CardFollowUpBar
        followUps={{ showsMore: shown.length < rooms.length, showsRefresh }}
        moreLabel={say(text.moreRooms)}
        refreshLabel={say(travelText.refreshPrices)}
        onShowMore={showMore}
        onRefresh={ask && (() => ask(...hotelRatesRequest(hotel, stay, texts)))}
      />
      {stage.portal((_, close) => (
        <HotelStage {...{ card, at }} onClose={close} />
      ))}
    </>
  );
}

interface RoomRowProps {
  room: OfferedRoom;
  stay: Stay;
  /** The name takes the focus from a "more" button that goes away. */
  nameRef: Ref<HTMLElement>;
}

function RoomRow({ room: { name, photos, beds = [], lowest }, stay, nameRef }: RoomRowProps) {
  const texts = useTexts();
  const { say, locale } = texts;
  const left = lowest.quantityAvailable;
  return (
    <CardRow
      leading={<CardPicture url={photos?.[0]} icon="building" />}
      title={
        <span ref={nameRef} tabIndex={-1}>
          {name}
        </span>
      }
      lines={[
        joinWithDots(
          say(text[lowest.board]),
          ...beds.map(({ type, count }) => say(text.beds, { type, count: count.toLocaleString(locale) })),
          left !== undefined && left <= FEW_ROOMS && say(text.roomsLeft, { count: left }),
        ),
        cancellationText(lowest, texts),
      ]}
      value={priceText(lowest.price.total, locale)}
      valueNote={say(text.perNight, { price: priceText(nightlyPriceOf(lowest.price, stay), locale) })}
    />
  );
}
