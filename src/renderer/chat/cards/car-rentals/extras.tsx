import type { Ref } from 'react';
import type { CarExtra, CarRentalDetailCard } from '../../../../card-formats/car-rentals/carRentals.ts';
import { IconButton } from '../../../platform/ui-kit/buttons/IconButton.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTexts, useTranslate } from '../../../platform/messages/useTranslate.ts';
import { carRentalCharges, type ExtraPicks } from './carRentalFacts.ts';
import { CardSection } from '../kit/CardFrame.tsx';
import { CardRow } from '../kit/CardRows.tsx';
import { PriceBreakdownRow } from '../kit/PriceBreakdown.tsx';
import { text as travelText } from '../travel/messages.ts';
import { joinWithDots, priceText } from '../travel/resultTexts.ts';
import { text } from './messages.ts';

export function CarExtrasLine({ isStale, extraCount }: { isStale: boolean; extraCount: number }) {
  const say = useTranslate();
  const offered = extraCount === 0 ? say(text.noExtras) : say(text.extraCount, { extraCount });
  return (
    <KitText level="body2" color="secondary" truncate>
      {isStale ? say(travelText.pricesMayHaveChanged) : offered}
    </KitText>
  );
}

export interface ExtraRowProps {
  extra: CarExtra;
  quantity: number;
  onChange(quantity: number): void;
  /** Ref of the button that adds one. */
  ref: Ref<HTMLButtonElement>;
}

export function ExtraRow({ extra, quantity, onChange, ref }: ExtraRowProps) {
  const { say, locale } = useTexts();
  const { label, charge, payAt, description, maxQuantity } = extra;
  const terms = say(charge.per === 'day' ? text.perDay : text.perRental, {
    price: priceText(charge.amount, locale),
  });
  // At its limit a button stays focusable, or the keyboard would lose its place.
  const stepTo = (next: number) => {
    const isAllowed = next >= 0 && next <= maxQuantity;
    return { 'aria-disabled': !isAllowed, onClick: () => isAllowed && onChange(next) };
  };
  return (
    <CardRow
      title={label}
      lines={[joinWithDots(terms, payAt === 'counter' && say(text.paidAtCounter), description)]}
      trailing={
        <span className="tamb-travel-stepper" data-step>
          <IconButton icon="minus" aria-label={say(text.removeExtra, { label })} {...stepTo(quantity - 1)} />
          <KitText as="output" numeric>
            {quantity.toLocaleString(locale)}
          </KitText>
          <IconButton
            ref={ref}
            icon="plus"
            aria-label={say(text.addExtra, { label })}
            {...stepTo(quantity + 1)}
          />
        </span>
      }
    />
  );
}

export function RentalCharges({ card, picks }: { card: CarRentalDetailCard; picks: ExtraPicks }) {
  const { say, locale } = useTexts();
  const { prepaid, dueAtCounter, extras } = carRentalCharges(card, picks);
  const prepaidExtras = extras.filter(({ extra }) => extra.payAt === 'booking');
  const due = dueAtCounter.map((money) => priceText(money, locale)).join(' + ');
  return (
    <CardSection>
      <dl aria-live="polite">
        {prepaidExtras.length > 0 && (
          <PriceBreakdownRow
            row={{ label: say(text.rentalPrice), amount: priceText(card.rental.price.total, locale) }}
          />
        )}
        {prepaidExtras.map(({ extra: { id, label }, quantity, cost }) => (
          <PriceBreakdownRow
            key={id}
            row={{
              label:
                quantity > 1
                  ? say(text.extraTimes, { label, quantity: quantity.toLocaleString(locale) })
                  : label,
              amount: priceText(cost, locale),
            }}
          />
        ))}
        <PriceBreakdownRow row={{ label: say(text.total), amount: priceText(prepaid, locale) }} isTotal />
        {due && <PriceBreakdownRow row={{ label: say(text.alsoDue), amount: due }} />}
      </dl>
    </CardSection>
  );
}
