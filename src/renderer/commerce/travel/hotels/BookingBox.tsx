import type { Hotel } from '../../../../card-formats/hotels/hotels.ts';
import type { Stay } from '../../../../card-formats/hotels/stay.ts';
import type { CardPosition } from '../../../chat/cards/cardKind.ts';
import { text as hotelText } from '../../../chat/cards/hotels/messages.ts';
import { staySummary } from '../../../chat/cards/hotels/staySummary.ts';
import { PriceBreakdownRow } from '../../../chat/cards/kit/PriceBreakdown.tsx';
import { bidiIsolated, priceText } from '../../../chat/cards/travel/resultTexts.ts';
import { useRosterBot } from '../../../chat/entry-views/pieces/useRosterBot.ts';
import { useLinkOpener } from '../../../client/links/linkOpener.ts';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { text } from './messages.ts';
import { bookingRequestOf, type OfferedRate } from './rates.ts';
import { type BookingSender, useBookingRoute } from './useBookingRoute.ts';

interface BookingBoxProps {
  at: CardPosition;
  hotel: Hotel;
  stay: Stay;
  chosen: OfferedRate | undefined;
  /** There are rooms, and the chosen one is no longer among them. */
  mustChoose: boolean;
  sender: BookingSender | null;
  onAsked(): void;
}

/** What the chosen room costs, and the ways to book it. */
export function BookingBox({ at, hotel, stay, chosen, mustChoose, sender, onAsked }: BookingBoxProps) {
  const texts = useTexts();
  const { say } = texts;
  const openLink = useLinkOpener();
  const { route, sending } = useBookingRoute(sender);
  const name = useRosterBot(at.agentId)?.name ?? '';
  const { website } = hotel;
  const canBook = chosen !== undefined && route.kind === 'agent';
  if (!chosen && !mustChoose && !website) return null;
  return (
    <section className="tamb-hotel-booking tamb-kit-card" aria-label={say(text.roomsAndRates)}>
      {chosen && <Costs stay={stay} chosen={chosen} />}
      {mustChoose && (
        <KitText as="p" role="status">
          {say(hotelText.chooseRoom)}
        </KitText>
      )}
      {canBook && (
        <Button
          variant="primary"
          size="lg"
          fullWidth
          isPending={sending.has(chosen.rate.id)}
          onClick={() =>
            route.send({
              key: chosen.rate.id,
              request: bookingRequestOf(hotel, stay, chosen, texts),
              siteUrl: website,
              onLanded: onAsked,
            })
          }
        >
          {say(text.bookWith, { name: bidiIsolated(name) })}
        </Button>
      )}
      {website && (
        <Button
          variant={canBook ? 'ghost' : 'secondary'}
          size="lg"
          fullWidth
          trailingIcon="link-external"
          title={website}
          onClick={() => openLink(website)}
        >
          {say(text.openSite)}
        </Button>
      )}
    </section>
  );
}

function Costs({ stay, chosen: { room, rate } }: { stay: Stay; chosen: OfferedRate }) {
  const texts = useTexts();
  const { say, locale } = texts;
  const { nights } = staySummary(stay, texts);
  const { base, tax, fees, price, payment } = rate;
  const parts = [
    { label: say(text.roomNights, { room: bidiIsolated(room.name), nights }), money: base ?? price.total },
    { label: say(text.taxes), money: tax },
    { label: say(text.fees), money: fees },
  ];
  return (
    <>
      <dl aria-live="polite">
        {parts.map(
          ({ label, money }) =>
            money && <PriceBreakdownRow key={label} row={{ label, amount: priceText(money, locale) }} />,
        )}
        <PriceBreakdownRow row={{ label: say(text.total), amount: priceText(price.total, locale) }} isTotal />
      </dl>
      {payment !== 'pay_now' && (
        <KitText as="p" level="label" color="tertiary">
          {say(payment === 'deposit' ? text.deposit : text.payAtHotel)}
        </KitText>
      )}
    </>
  );
}
