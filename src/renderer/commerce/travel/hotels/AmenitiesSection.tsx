import { useState } from 'react';
import type { Hotel } from '../../../../card-formats/hotels/hotels.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import type { IconName } from '../../../platform/ui-kit/icon/namedIcons.ts';
import { StageSection } from '../../stage-parts/StageSection.tsx';
import { text } from './messages.ts';

const FOLDED_COUNT = 8;

const ICONS: readonly (readonly [RegExp, IconName])[] = [
  [/wi-?fi|internet/i, 'globe'],
  [/breakfast|coffee/i, 'coffee'],
  [/restaurant|kitchen/i, 'utensils'],
  [/\bbar\b/i, 'martini'],
  [/parking|charg/i, 'car'],
  [/pool|spa|bath|sauna/i, 'droplets'],
  [/garden|terrace/i, 'tree'],
];

const iconOf = (amenity: string): IconName =>
  ICONS.find(([pattern]) => pattern.test(amenity))?.[1] ?? 'check';

export function AmenitiesSection({ hotel: { amenities } }: { hotel: Hotel }) {
  const say = useTranslate();
  const [isExpanded, setExpanded] = useState(false);
  if (amenities.length === 0) return null;
  return (
    <StageSection heading={say(text.amenities)} data-hotel-section="amenities">
      <ul className="tamb-hotel-amenities">
        {amenities.slice(0, isExpanded ? undefined : FOLDED_COUNT).map((amenity, index) => (
          <li key={index}>
            <Icon name={iconOf(amenity)} aria-hidden />
            <bdi>{amenity}</bdi>
          </li>
        ))}
      </ul>
      {amenities.length > FOLDED_COUNT && (
        <div>
          <Button aria-expanded={isExpanded} onClick={() => setExpanded(!isExpanded)}>
            {isExpanded ? say(text.showFewer) : say(text.showAll, { count: amenities.length })}
          </Button>
        </div>
      )}
    </StageSection>
  );
}
