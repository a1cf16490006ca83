import type { CarRental, CarRentalDetailCard } from '../../../../card-formats/car-rentals/carRentals.ts';
import { PriceBreakdownRow } from '../../../chat/cards/kit/PriceBreakdown.tsx';
import { text as travelText } from '../../../chat/cards/travel/messages.ts';
import { priceText } from '../../../chat/cards/travel/resultTexts.ts';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { CheckingText } from '../../stage-parts/CheckingText.tsx';
import { StageSection } from '../../stage-parts/StageSection.tsx';
import type { useTravelDetail } from '../useTravelDetail.ts';
import { text } from './messages.ts';

interface PriceSectionProps {
  rental: CarRental & Pick<Partial<CarRentalDetailCard['rental']>, 'base' | 'tax' | 'fees'>;
  detail: ReturnType<typeof useTravelDetail<CarRentalDetailCard>>;
}

export function PriceSection({ rental, detail }: PriceSectionProps) {
  const { say, locale } = useTexts();
  const { isChecking, isStale, hasFailed, ask, card } = detail;
  const { total, perDay, dueAtCounter } = rental.price;
  const rows = [
    { key: 'per-day', label: say(text.perDay), money: perDay },
    { key: 'base', label: say(text.basePrice), money: rental.base },
    { key: 'tax', label: say(text.taxes), money: rental.tax },
    { key: 'fees', label: say(text.fees), money: rental.fees },
    { key: 'total', label: say(text.total), money: total, isTotal: true },
    { key: 'counter', label: say(text.atCounter), money: dueAtCounter },
  ];
  return (
    <StageSection heading={say(text.price)} data-car-rental-section="price">
      <dl className="tamb-car-stage__prices">
        {rows.map(
          ({ key, label, money, isTotal = false }) =>
            money && (
              <PriceBreakdownRow
                key={key}
                row={{ label, amount: priceText(money, locale) }}
                isTotal={isTotal}
              />
            ),
        )}
      </dl>
      {isChecking ? (
        <CheckingText isAnnounced data-car-rental-checking>
          {say(text.checking)}
        </CheckingText>
      ) : (
        (!card || isStale) && (
          <KitText as="p" color="secondary">
            {say(isStale ? travelText.pricesMayHaveChanged : text.notChecked)}
          </KitText>
        )
      )}
      {hasFailed && (
        <KitText as="p" role="alert" color="red">
          {say(text.notAsked)}
        </KitText>
      )}
      {ask && !isChecking && (!card || isStale) && (
        <div>
          <Button leadingIcon="refresh" onClick={ask}>
            {say(isStale ? travelText.refreshPrices : text.check)}
          </Button>
        </div>
      )}
    </StageSection>
  );
}
