import { useState } from 'react';
import type { HotelsCard } from '../../../../card-formats/hotels/hotels.ts';
import { worldPointOf } from '../../../../foundation/mapProjection.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { activatePin } from '../map/keepInView.ts';
import type { MapMark } from '../map/MapMarks.tsx';
import { PinMap } from '../map/PinMap.tsx';
import { useTileSource } from '../map/tileSource.ts';
import { priceText } from '../travel/resultTexts.ts';
import { nightlyPriceOf } from './hotelParts.tsx';

/** The wheel scrolls the conversation until the user has pressed the map, or come to it by keyboard. */
export function HotelsMap({ card, selectedId }: { card: HotelsCard; selectedId: string | undefined }) {
  const { locale } = useTexts();
  const source = useTileSource('orvo_bot_hotels_map');
  const [isMovable, setMovable] = useState(false);
  const marks = card.hotels.flatMap(({ id, name, geo, cheapest }): MapMark[] => {
    const price = priceText(nightlyPriceOf(cheapest, card.search.stay), locale);
    return geo ? [{ id, name, point: worldPointOf(geo), face: { kind: 'price', priceText: price } }] : [];
  });
  return (
    <div
      className="tamb-travel-map"
      onFocus={({ target }) => target.matches(':focus-visible') && setMovable(true)}
    >
      <PinMap
        {...{ marks, source, selectedId }}
        provider="mapbox"
        onPick={(id, event) => activatePin(event, id)}
        onOpen={isMovable ? undefined : () => setMovable(true)}
      />
    </div>
  );
}
