import type { CarRental } from '../../../../card-formats/car-rentals/carRentals.ts';
import { carRentalTexts } from '../../../chat/cards/car-rentals/carRentalTexts.ts';
import { text as carText } from '../../../chat/cards/car-rentals/messages.ts';
import { CardLine } from '../../../chat/cards/kit/CardFrame.tsx';
import { useTileFocusKeeper } from '../../../chat/cards/travel/tileFocus.ts';
import { TravelTileMeta } from '../../../chat/cards/travel/tiles.tsx';
import { TravelTiles } from '../../../chat/cards/travel/TravelTiles.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { StageSection } from '../../stage-parts/StageSection.tsx';
import { text } from './messages.ts';

interface OtherCarsProps {
  others: readonly CarRental[];
  onOpenRental(id: string): void;
}

export function OtherCars({ others, onOpenRental }: OtherCarsProps) {
  const texts = useTexts();
  const { say } = texts;
  const { nameOf, moneyOf, dueAtCounterOf } = carRentalTexts(texts);
  const focus = useTileFocusKeeper();
  if (others.length === 0) return null;
  return (
    <StageSection heading={say(text.others)} data-car-rental-section="others">
      <TravelTiles
        label={say(text.others)}
        items={others}
        tileOf={({ vehicle, price: { total, perDay, dueAtCounter }, company }) => ({
          photoUrl: vehicle.photo,
          title: nameOf(vehicle),
          lines: (
            <>
              <TravelTileMeta
                meta={
                  perDay
                    ? say(carText.perDay, { price: moneyOf(perDay) })
                    : say(carText.totalPrice, { total: moneyOf(total) })
                }
                {...(vehicle.seats && { detail: say(carText.seats, { seats: vehicle.seats }) })}
              />
              {dueAtCounter && <CardLine>{dueAtCounterOf(dueAtCounter)}</CardLine>}
              <CardLine>{company.name}</CardLine>
            </>
          ),
        })}
        layout="strip"
        placeholderIcon="car"
        focus={focus}
        openHint={say(text.seeCar)}
        onOpen={({ id }) => onOpenRental(id)}
      />
    </StageSection>
  );
}
