import { useMemo, useState } from 'react';
import { placesCardMode } from '../../../../card-formats/places/places.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { useFeatureViews } from '../../featureViews.ts';
import { useCardStage } from '../../stage/useCardStage.tsx';
import type { ResultCardProps } from '../cardKind.ts';
import { CARD_PAGE_SIZE } from '../pageSizes.ts';
import { hasPlacesMap } from './placesFacts.ts';
import { CardFrame } from '../kit/CardFrame.tsx';
import { FullScreenToggle } from '../map/controls.tsx';
import { ProviderCredit } from '../map/credits.tsx';
import { activatePin } from '../map/keepInView.ts';
import { PinMap } from '../map/PinMap.tsx';
import { useTileSource } from '../map/tileSource.ts';
import { text } from './messages.ts';
import { placeEntryOf, placeMarksOf } from './placeEntry.ts';
import { PlaceList } from './PlaceList.tsx';

export default function PlacesCard({ card, at }: ResultCardProps<'places'>) {
  const { say, locale } = useTexts();
  const { PlacesStage } = useFeatureViews();
  const stage = useCardStage<{ shownId?: string }>();
  const source = useTileSource('orvo_bot_places_map');
  const [selectedId, select] = useState<string>();
  const entries = useMemo(
    () => card.places.map((place) => placeEntryOf(place, at.entryTimestampMs)),
    [card, at.entryTimestampMs],
  );
  const isStrip = placesCardMode(card) === 'carousel';
  const hasMap = hasPlacesMap(card);
  const openStage = (invoker: HTMLElement) => stage.open({}, invoker);

  return (
    <>
      <CardFrame label={say(text.places)} data-places-map>
        {isStrip && hasMap && (
          <div className="tamb-places-card__map">
            <PinMap
              marks={placeMarksOf(entries)}
              source={source}
              provider={card.provider === 'yelp' ? 'yelp' : 'mapbox'}
              selectedId={selectedId}
              onPick={(id, event) => activatePin(event, id)}
              onOpen={openStage}
              controls={<FullScreenToggle isFullScreen={false} onToggle={openStage} />}
            />
          </div>
        )}
        <div>
          <PlaceList
            label={say(text.places)}
            entries={isStrip ? entries : entries.slice(0, CARD_PAGE_SIZE)}
            layout={isStrip ? 'strip' : 'rows'}
            onOpen={(shownId, invoker) => stage.open({ shownId }, invoker)}
            onPoint={select}
          />
        </div>
        <footer className="tamb-places-card__footer">
          {(hasMap || entries.length > 1) && (
            <Button
              variant="secondary"
              leadingIcon={hasMap ? 'map' : undefined}
              onClick={({ currentTarget }) => openStage(currentTarget)}
            >
              {entries.length > 1
                ? say(text.showAll, { count: entries.length.toLocaleString(locale) })
                : say(text.showMap)}
            </Button>
          )}
          <span>{card.provider && <ProviderCredit provider={card.provider} />}</span>
        </footer>
      </CardFrame>
      {stage.portal(({ shownId }, close) => (
        <PlacesStage card={card} at={at} shownId={shownId} onClose={close} />
      ))}
    </>
  );
}
