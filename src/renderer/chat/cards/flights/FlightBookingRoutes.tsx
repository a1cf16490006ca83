import type { FlightOffer } from '../../../../card-formats/flights/offer.ts';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { CardRows } from '../kit/CardRows.tsx';
import { priceText } from '../travel/resultTexts.ts';
import { ChoiceRow } from './ChoiceRow.tsx';
import { fareNameOf } from './fareTexts.ts';
import { text } from './messages.ts';

export interface FlightBookingRoutesProps {
  routes: readonly FlightOffer[];
  selectedId: string;
  canBotBook: boolean;
  onPick(offerId: string): void;
}

export function FlightBookingRoutes({ routes, selectedId, canBotBook, onPick }: FlightBookingRoutesProps) {
  const texts = useTexts();
  const { say } = texts;
  if (routes.length === 0) return null;
  return (
    <section className="tamb-flight-routes" data-flight-booking-routes>
      <KitText as="h4" level="label" weight="medium" color="secondary">
        {say(text.bookingRoutes)}
      </KitText>
      <CardRows label={say(text.bookingRoutes)}>
        {routes.map(({ id, price, fare, bookability }) => (
          <ChoiceRow
            key={id}
            label={say(canBotBook && bookability === 'bookable' ? text.routeByBot : text.routeBySelf)}
            description={price.sellerMayAddFees ? say(text.sellerMayAddFees) : fareNameOf(fare, texts)}
            value={priceText(price.total, texts.locale)}
            isSelected={id === selectedId}
            onPick={() => onPick(id)}
          />
        ))}
      </CardRows>
    </section>
  );
}
