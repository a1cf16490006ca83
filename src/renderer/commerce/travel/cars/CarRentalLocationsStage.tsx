import type { CarRentalLocationsCard } from '../../../../card-formats/car-rentals/carRentalLocations.ts';
import { counterRequest } from '../../../chat/cards/car-rentals/carRequests.ts';
import { CounterDetails } from '../../../chat/cards/car-rentals/CounterDetails.tsx';
import { text as carText } from '../../../chat/cards/car-rentals/messages.ts';
import { ProviderCredit } from '../../../chat/cards/map/credits.tsx';
import type { StageProps } from '../../../chat/featureViews.ts';
import { CardStage } from '../../../chat/stage/CardStage.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { CheckingText } from '../../stage-parts/CheckingText.tsx';
import { newestCardBy, useTravelDetail } from '../useTravelDetail.ts';
import { text } from './messages.ts';

const newestCounter = newestCardBy('car_rental_location', ({ location }) => location.id);

/** A rental counter. It stays open while the Bot checks its hours, and then shows them. */
export function CarRentalLocationsStage({
  card: { locations, provider },
  at,
  shownId,
  onClose,
}: StageProps<CarRentalLocationsCard>) {
  const texts = useTexts();
  const { say } = texts;
  const given = locations.find(({ id }) => id === shownId) ?? locations[0]!;
  const { card, isStale, isChecking, hasFailed, ask } = useTravelDetail({
    at,
    family: 'car_rental_locations',
    area: 'car-rental-location-ask',
    itemKey: given.id,
    newestIn: newestCounter,
    request: counterRequest(given, texts),
    asksAtOnce: false,
  });
  const counter = card?.location ?? given;
  return (
    <CardStage
      title={counter.name}
      subtitle={counter.address}
      actions={<ProviderCredit provider={provider} />}
      size="small"
      onClose={onClose}
    >
      <div className="tamb-travel-counter">
        <CounterDetails counter={counter}>
          <span data-car-rental-location-actions>
            {isChecking && (
              <CheckingText isAnnounced data-car-rental-checking>
                {say(text.checkingCounter)}
              </CheckingText>
            )}
            {!isChecking && ask && (!card || isStale) && (
              <Button size="lg" leadingIcon="refresh" onClick={ask}>
                {say(carText.checkCounter)}
              </Button>
            )}
          </span>
          {hasFailed && (
            <KitText role="alert" color="red">
              {say(text.notAsked)}
            </KitText>
          )}
        </CounterDetails>
      </div>
    </CardStage>
  );
}
