import type { Hotel } from '../../../../card-formats/hotels/hotels.ts';
import { worldPointOf } from '../../../../foundation/mapProjection.ts';
import { PlaceMiniMap } from '../../../chat/cards/map/PlaceMiniMap.tsx';
import { useTileSource } from '../../../chat/cards/map/tileSource.ts';
import { directionsLinkOf } from '../../../chat/cards/travel/directions.ts';
import { useClient } from '../../../client/useClient.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { reportOutcome } from '../../../platform/errorReports.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { StageSection } from '../../stage-parts/StageSection.tsx';
import { text } from './messages.ts';

export function LocationSection({ hotel: { geo, address } }: { hotel: Hotel }) {
  const say = useTranslate();
  const { desktop } = useClient();
  const source = useTileSource('orvo_bot_hotels_map');
  const directions = geo && directionsLinkOf(geo, desktop.initialEnvironment.platform);
  const map = geo && source && (
    <PlaceMiniMap point={worldPointOf(geo)} category={{ kind: 'other' }} source={source} />
  );
  if (!map && !address && !directions) return null;
  return (
    <StageSection heading={say(text.location)} data-hotel-section="location">
      {map}
      {address && (
        <KitText as="p" dir="auto">
          {address}
        </KitText>
      )}
      {directions && (
        <div>
          <Button
            leadingIcon="map"
            onClick={() => reportOutcome('hotels-stage', desktop.openExternal({ url: directions }))}
          >
            {say(text.directions)}
          </Button>
        </div>
      )}
    </StageSection>
  );
}
