import type { CarExtra, CarRentalDetailCard } from '../../../../card-formats/car-rentals/carRentals.ts';
import { text as carText } from '../../../chat/cards/car-rentals/messages.ts';
import { joinWithDots, priceText } from '../../../chat/cards/travel/resultTexts.ts';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTexts, useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { StageSection } from '../../stage-parts/StageSection.tsx';
import { text } from './messages.ts';

type DetailedRental = CarRentalDetailCard['rental'];

export function IncludedSection({ rental: { included } }: { rental: DetailedRental }) {
  const say = useTranslate();
  if (included.length === 0) return null;
  return (
    <StageSection heading={say(text.included)} data-car-rental-section="included">
      <ul className="tamb-car-stage__list">
        {included.map(({ kind, label }, index) => (
          <li key={`${index}/${kind}`}>
            <Icon name="check" size="md" color="tertiary" aria-hidden />
            <KitText dir="auto">{label}</KitText>
          </li>
        ))}
      </ul>
    </StageSection>
  );
}

export function ConditionsSection({ rental: { conditions } }: { rental: DetailedRental }) {
  const say = useTranslate();
  if (conditions.length === 0) return null;
  return (
    <StageSection heading={say(text.conditions)} data-car-rental-section="conditions">
      {conditions.map((condition, index) => (
        <KitText key={index} as="p" color="secondary" dir="auto">
          {condition}
        </KitText>
      ))}
    </StageSection>
  );
}

export function ExtrasSection({ extras }: { extras: readonly CarExtra[] }) {
  const say = useTranslate();
  if (extras.length === 0) return null;
  return (
    <StageSection heading={say(carText.extras)} data-car-rental-section="extras">
      <ul className="tamb-stage-sections tamb-car-stage__extras">
        {extras.map((extra) => (
          <ExtraRow key={extra.id} extra={extra} />
        ))}
      </ul>
    </StageSection>
  );
}

function ExtraRow({ extra: { label, description, charge, payAt } }: { extra: CarExtra }) {
  const { say, locale } = useTexts();
  const price = priceText(charge.amount, locale);
  return (
    <li>
      <KitText weight="medium" dir="auto">
        {label}
      </KitText>
      {description && (
        <KitText level="body2" dir="auto">
          {description}
        </KitText>
      )}
      <KitText level="body2" color="secondary">
        {joinWithDots(
          say(charge.per === 'day' ? carText.perDay : carText.perRental, { price }),
          payAt === 'counter' && say(carText.paidAtCounter),
        )}
      </KitText>
    </li>
  );
}
