import { useState } from 'react';
import type { Hotel } from '../../../../card-formats/hotels/hotels.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { useFeatureViews } from '../../featureViews.ts';
import { useCardStage } from '../../stage/useCardStage.tsx';
import { CardFollowUpBar } from '../actions/CardFollowUpBar.tsx';
import { useShowMore } from '../actions/useShowMore.ts';
import type { ResultCardProps } from '../cardKind.ts';
import { hasHotelsMap } from './hotelFacts.ts';
import { CardFrame, CardHeader, CardLine } from '../kit/CardFrame.tsx';
import { text as travelText } from '../travel/messages.ts';
import { joinWithDots, priceText } from '../travel/resultTexts.ts';
import { TravelFacts } from '../travel/TravelFacts.tsx';
import { type TravelTile, TravelTiles } from '../travel/TravelTiles.tsx';
import { usePriceState } from '../travel/usePriceState.ts';
import { type HotelsView, MapGridToggle, NightlyPriceLine } from './hotelParts.tsx';
import { hotelsRefreshRequest } from './hotelRequests.ts';
import { hotelSearchFacts } from './hotelSearchFacts.ts';
import { HotelsMap } from './HotelsMap.tsx';
import { text } from './messages.ts';

export default function HotelsCard(props: ResultCardProps<'hotels'>) {
  const { card, at } = props;
  const { hotels, search } = card;
  const texts = useTexts();
  const { say, locale } = texts;
  const { ask, isStale, showsRefresh } = usePriceState(props);
  const { shown, focus, showMore } = useShowMore(hotels, at);
  const hasMap = hasHotelsMap(card);
  const [view, setView] = useState<HotelsView>(hasMap ? 'map' : 'grid');
  const [selectedId, select] = useState<string>();
  const { HotelStage } = useFeatureViews();
  const stage = useCardStage<string>();
  const items = view === 'map' ? hotels : shown;

  const tileOf = (hotel: Hotel): TravelTile => ({
    photoUrl: hotel.photos[0],
    title: hotel.name,
    lines: (
      <>
        <NightlyPriceLine hotel={hotel} stay={search.stay} />
        <CardLine>
          {joinWithDots(
            say(text.total, { total: priceText(hotel.cheapest.total, locale) }),
            !!hotel.starRating && say(text.stars, { stars: hotel.starRating }),
          )}
        </CardLine>
      </>
    ),
  });

  return (
    <>
      <CardFrame label={say(text.hotels)} data-places-map>
        <CardHeader
          title={say(text.hotels)}
          meta={isStale ? say(travelText.pricesMayHaveChanged) : say(text.found, { count: search.found })}
        />
        <TravelFacts facts={hotelSearchFacts(search, texts)} />
        {view === 'map' && <HotelsMap card={card} selectedId={selectedId} />}
        <TravelTiles
          {...{ items, tileOf, focus }}
          label={say(text.hotels)}
          layout={view === 'map' ? 'strip' : 'grid'}
          placeholderIcon="building"
          openHint={say(text.seeRooms)}
          onOpen={({ id }, invoker) => stage.open(id, invoker)}
          onPoint={select}
        />
      </CardFrame>
      <CardFollowUpBar
        followUps={{ showsMore: items.length < hotels.length, showsRefresh }}
        viewToggle={hasMap && <MapGridToggle view={view} onViewChange={setView} />}
        moreLabel={say(text.moreHotels)}
        refreshLabel={say(travelText.refreshPrices)}
        onShowMore={showMore}
        onRefresh={ask && (() => ask(...hotelsRefreshRequest(card, texts)))}
      />
      {stage.portal((shownId, close) => (
        <HotelStage {...{ card, at, shownId }} onClose={close} />
      ))}
    </>
  );
}
