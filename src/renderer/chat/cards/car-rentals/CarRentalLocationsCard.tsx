import { useMemo } from 'react';
import type { CarRentalLocation } from '../../../../card-formats/car-rentals/carRentalLocations.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { CardStage } from '../../stage/CardStage.tsx';
import { useCardStage } from '../../stage/useCardStage.tsx';
import { CardFollowUpRow } from '../actions/CardFollowUpBar.tsx';
import { useShowMore } from '../actions/useShowMore.ts';
import { useTravelCardActions } from '../actions/useTravelCardActions.ts';
import type { ResultCardProps } from '../cardKind.ts';
import { CardFrame, CardHeader } from '../kit/CardFrame.tsx';
import { ProviderCredit } from '../map/credits.tsx';
import { placeEntryOf } from '../places/placeEntry.ts';
import { PlaceList } from '../places/PlaceList.tsx';
import { TravelFacts } from '../travel/TravelFacts.tsx';
import { counterRequest } from './carRequests.ts';
import { carSearchFacts } from './carSearchFacts.ts';
import { CounterDetails, DirectionsButton } from './CounterDetails.tsx';
import { text } from './messages.ts';

export default function CarRentalLocationsCard({ card, at }: ResultCardProps<'car_rental_locations'>) {
  const { locations, search, provider } = card;
  const texts = useTexts();
  const { say } = texts;
  const { ask } = useTravelCardActions(at.entryId);
  const stage = useCardStage<CarRentalLocation>();
  const { shownCount, focus, showMore } = useShowMore(locations);
  const entries = useMemo(() => locations.map(placeEntryOf), [locations]);
  const counterOf = (id: string) => locations.find((each) => each.id === id);

  return (
    <>
      <CardFrame label={say(text.counters)}>
        <CardHeader title={say(text.counters)} meta={say(text.countersFound, { count: search.found })} />
        <TravelFacts facts={carSearchFacts(search, texts)} />
        <PlaceList
          label={say(text.counters)}
          entries={entries.slice(0, shownCount)}
          layout="rows"
          openRefOf={focus.tileRef}
          onOpen={(id, invoker) => {
            const counter = counterOf(id);
            if (counter) stage.open(counter, invoker);
          }}
          trailingOf={({ place }) => {
            const counter = counterOf(place.id);
            return counter && <DirectionsButton counter={counter} size="sm" />;
          }}
        />
      </CardFrame>
      {shownCount < locations.length && (
        <CardFollowUpRow>
          <Button onClick={() => showMore()}>{say(text.moreCounters)}</Button>
        </CardFollowUpRow>
      )}
      {stage.portal((counter, close) => (
        // LATER(travel-stages): the counters' own stage, which stays open while the Bot checks.
        <CardStage
          title={counter.name}
          subtitle={counter.address}
          actions={<ProviderCredit provider={provider} />}
          size="small"
          onClose={close}
        >
          <div className="tamb-travel-counter">
            <CounterDetails counter={counter}>
              {ask && (
                <Button
                  variant="secondary"
                  leadingIcon="refresh"
                  onClick={() => {
                    ask(...counterRequest(counter, texts));
                    close();
                  }}
                >
                  {say(text.checkCounter)}
                </Button>
              )}
            </CounterDetails>
          </div>
        </CardStage>
      ))}
    </>
  );
}
