import type { ReactNode } from 'react';
import type { CarRentalLocation } from '../../../../card-formats/car-rentals/carRentalLocations.ts';
import { useClient } from '../../../client/useClient.tsx';
import type { ButtonProps } from '../../../platform/ui-kit/buttons/Button.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { CardFooter } from '../kit/CardFrame.tsx';
import { CardLinkButton } from '../kit/CardLinkButton.tsx';
import { directionsLinkOf } from '../travel/directions.ts';
import { TravelFacts } from '../travel/TravelFacts.tsx';
import { text } from './messages.ts';

/** If the computer has no maps app, the counter's page on the web gives directions. */
export function DirectionsButton({
  counter,
  ...look
}: { counter: CarRentalLocation } & Pick<ButtonProps, 'size' | 'leadingIcon'>) {
  const say = useTranslate();
  const url =
    directionsLinkOf(counter.location, useClient().desktop.initialEnvironment.platform) ?? counter.mapsUrl;
  if (!url) return null;
  return (
    <CardLinkButton
      {...look}
      url={url}
      variant="secondary"
      aria-label={say(text.directionsTo, { name: counter.name })}
    >
      {say(text.directions)}
    </CardLinkButton>
  );
}

/** Two parts of a frame or a stage: phone and hours, then the buttons, with `children` at their end. */
export function CounterDetails({ counter, children }: { counter: CarRentalLocation; children?: ReactNode }) {
  const say = useTranslate();
  const days = (counter.openingHours?.weekdayDescriptions ?? []).map((day, index) => (
    <KitText key={index} level="body2" truncate>
      <bdi>{day}</bdi>
    </KitText>
  ));
  return (
    <>
      <TravelFacts
        facts={[
          {
            id: 'phone',
            label: say(text.phone),
            value: counter.phone ? <bdi dir="ltr">{counter.phone}</bdi> : say(text.notStated),
          },
          { id: 'hours', label: say(text.hours), value: days.length > 0 ? days : say(text.notStated) },
        ]}
      />
      <CardFooter>
        <DirectionsButton counter={counter} leadingIcon="map" />
        {counter.websiteUrl && (
          <CardLinkButton url={counter.websiteUrl} variant="secondary" leadingIcon="globe">
            {say(text.website)}
          </CardLinkButton>
        )}
        {children}
      </CardFooter>
    </>
  );
}
