import { useMemo } from 'react';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { useFeatureViews } from '../../featureViews.ts';
import { useCardStage } from '../../stage/useCardStage.tsx';
import { CardFollowUpRow } from '../actions/CardFollowUpBar.tsx';
import { useShowMore } from '../actions/useShowMore.ts';
import type { ResultCardProps } from '../cardKind.ts';
import { CardFrame, CardHeader } from '../kit/CardFrame.tsx';
import { placeEntryOf } from '../places/placeEntry.ts';
import { PlaceList } from '../places/PlaceList.tsx';
import { TravelFacts } from '../travel/TravelFacts.tsx';
import { carSearchFacts } from './carSearchFacts.ts';
import { DirectionsButton } from './CounterDetails.tsx';
import { text } from './messages.ts';

export default function CarRentalLocationsCard({ card, at }: ResultCardProps<'car_rental_locations'>) {
  const { locations, search } = card;
  const texts = useTexts();
  const { say } = texts;
  const { CarRentalLocationsStage } = useFeatureViews();
  const stage = useCardStage<string>();
  const { shownCount, focus, showMore } = useShowMore(locations, at);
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
          onOpen={stage.open}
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
      {stage.portal((shownId, close) => (
        <CarRentalLocationsStage {...{ card, at, shownId }} onClose={close} />
      ))}
    </>
  );
}
