import type { BookedStay } from '../../../card-formats/hotels/stay.ts';
import type { OrderFlight } from '../../../card-formats/orders/orderLines.ts';
import { airlineOfFlightNumber } from '../../chat/cards/flights/booking/airlineSites.ts';
import { airportDayText, timedFlightOf } from '../../chat/cards/flights/journeys.ts';
import { CardPicture } from '../../chat/cards/kit/CardPicture.tsx';
import { CardRow, CardRows } from '../../chat/cards/kit/CardRows.tsx';
import { stayBookingStepsOf, stayFactsOf } from '../../chat/cards/receipts/stayTexts.ts';
import { AirlineMark } from '../../chat/cards/travel/AirlineMark.tsx';
import { FlightTimes } from '../../chat/cards/travel/FlightTimes.tsx';
import { KitTile } from '../../platform/app-kit/rows/KitTile.tsx';
import { durationText } from '../../platform/messages/dateTexts.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

export function OrderedFlightRow({ flight }: { flight: OrderFlight }) {
  const texts = useTexts();
  const { flightNumber, origin, destination, departsAt, arrivesAt, operatedBy } = flight;
  const airline = airlineOfFlightNumber(flightNumber);
  const facts = [
    flightNumber,
    durationText(flight.durationMinutes, texts),
    operatedBy && texts.say(text.operatedBy, { airline: operatedBy }),
  ];
  return (
    <CardRow
      leading={airline ? <AirlineMark airline={airline} /> : <KitTile icon="plane" />}
      title={<FlightTimes flight={timedFlightOf(origin, departsAt, destination, arrivesAt)} showAirports />}
      lines={[facts.filter(Boolean).join(' · ')]}
      value={airportDayText(departsAt, texts.locale)}
    />
  );
}

const STEP_ICONS = {
  done: 'check',
  active: 'clock',
  attention: 'exclamation-circle',
  pending: 'clock',
} as const;

/** What was booked, or how far the booking got. */
export function StayRows({ stay, isPlaced }: { stay: BookedStay; isPlaced: boolean }) {
  const texts = useTexts();
  if (!isPlaced)
    return (
      <CardRows>
        {stayBookingStepsOf(stay, true, texts).map(({ id, label, detail, status }) => (
          <CardRow key={id} leading={<KitTile icon={STEP_ICONS[status]} />} title={label} lines={[detail]} />
        ))}
      </CardRows>
    );
  const { name, photo, address } = stay.hotel;
  return (
    <CardRows>
      <CardRow leading={<CardPicture url={photo} icon="building" />} title={name} lines={[address]} />
      {stayFactsOf(stay, texts).map(({ icon, title, detail }) => (
        <CardRow key={icon} leading={<KitTile icon={icon} />} title={title} lines={[detail]} />
      ))}
    </CardRows>
  );
}
