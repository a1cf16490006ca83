import type { CarRental } from '../../../../card-formats/car-rentals/carRentals.ts';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { useFeatureViews } from '../../featureViews.ts';
import { useCardStage } from '../../stage/useCardStage.tsx';
import { CardFollowUpBar } from '../actions/CardFollowUpBar.tsx';
import { useShowMore } from '../actions/useShowMore.ts';
import type { ResultCardProps } from '../cardKind.ts';
import { CardFrame, CardHeader, CardLine } from '../kit/CardFrame.tsx';
import { text as travelText } from '../travel/messages.ts';
import { joinWithDots } from '../travel/resultTexts.ts';
import { TravelFacts } from '../travel/TravelFacts.tsx';
import { type TravelTile, TravelTiles } from '../travel/TravelTiles.tsx';
import { usePriceState } from '../travel/usePriceState.ts';
import { carRentalTexts } from './carRentalTexts.ts';
import { rentalsRefreshRequest } from './carRequests.ts';
import { carSearchFacts } from './carSearchFacts.ts';
import { text } from './messages.ts';

export default function CarRentalsCard(props: ResultCardProps<'car_rentals'>) {
  const { card, at } = props;
  const { rentals, search } = card;
  const texts = useTexts();
  const { say } = texts;
  const { nameOf, classOf, moneyOf, featuresOf, dueAtCounterOf } = carRentalTexts(texts);
  const { ask, isStale, showsRefresh } = usePriceState(props);
  const { shown, focus, showMore } = useShowMore(rentals, at);
  const { CarRentalsStage } = useFeatureViews();
  const stage = useCardStage<string>();

  const tileOf = ({ vehicle, price: { total, perDay, dueAtCounter }, company }: CarRental): TravelTile => ({
    photoUrl: vehicle.photo,
    title: nameOf(vehicle),
    lines: (
      <>
        <KitText level="label" color="secondary" truncate>
          {joinWithDots(
            say(text.totalPrice, { total: moneyOf(total) }),
            perDay && say(text.perDay, { price: moneyOf(perDay) }),
          )}
        </KitText>
        {dueAtCounter && (
          <KitText level="label" color="secondary" truncate>
            {dueAtCounterOf(dueAtCounter)}
          </KitText>
        )}
        <CardLine>{featuresOf(vehicle) || classOf(vehicle)}</CardLine>
        <CardLine>{company.name}</CardLine>
      </>
    ),
  });

  return (
    <>
      <CardFrame label={say(text.rentalCars)}>
        <CardHeader
          title={say(text.rentalCars)}
          meta={isStale ? say(travelText.pricesMayHaveChanged) : say(text.carsFound, { count: search.found })}
        />
        <TravelFacts facts={carSearchFacts(search, texts)} />
        <TravelTiles
          {...{ tileOf, focus }}
          label={say(text.rentalCars)}
          items={shown}
          layout="grid"
          placeholderIcon="car"
          openHint={say(text.seeExtras)}
          onOpen={({ id }, invoker) => stage.open(id, invoker)}
        />
      </CardFrame>
      <CardFollowUpBar
        followUps={{ showsMore: shown.length < rentals.length, showsRefresh }}
        moreLabel={say(text.moreCars)}
        refreshLabel={say(travelText.refreshPrices)}
        onShowMore={showMore}
        onRefresh={ask && (() => ask(...rentalsRefreshRequest(search, texts)))}
      />
      {stage.portal((shownId, close) => (
        <CarRentalsStage {...{ card, at, shownId }} onClose={close} />
      ))}
    </>
  );
}
