import type { BookedStay } from '../../../card-formats/hotels/stay.ts';
import type { OrderFlight } from '../../../card-formats/orders/orderLines.ts';
import { airlineOfFlightNumber } from '../../chat/cards/flights/booking/airlineSites.ts';
import { airportDayText, timedFlightOf } from '../../chat/cards/flights/journeys.ts';
import { CardPicture } from '../../chat/cards/kit/CardPicture.tsx';
import { CardRow, CardRows } from '../../chat/cards/kit/CardRows.tsx';
import { stayBookingStepsOf, stayFactsOf } from '../../chat/cards/order-outcomes/stayTexts.ts';
import { AirlineMark } from '../../chat/cards/travel/AirlineMark.tsx';
import { FlightTimes } from '../../chat/cards/travel/FlightTimes.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { ProgressRingGlyph } from '../../platform/ui-kit/status/ProgressRing.tsx';
import './orders.css';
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

const STEP_MARKS = {
  done: <Icon name="check" size="sm" color="green" aria-hidden />,
  active: <ProgressRingGlyph indeterminate size="xs" />,
  attention: <Icon name="exclamation-circle" size="sm" color="yellow" aria-hidden />,
  pending: <Icon name="circle" size="sm" color="quaternary" aria-hidden />,
};

/** How far a booking has come. */
export function StaySteps({ stay, isUnconfirmed }: { stay: BookedStay; isUnconfirmed: boolean }) {
  const texts = useTexts();
  return (
    <ol className="tamb-stay-steps" role="status" data-stay-booking-progress>
      {stayBookingStepsOf(stay, isUnconfirmed, texts).map(({ id, label, detail, status }) => (
        <li key={id}>
          {STEP_MARKS[status]}
          <span className="tamb-checkout__words">
            <KitText color={status === 'pending' ? 'secondary' : undefined}>{label}</KitText>
            {detail && (
              <KitText level="label" color="tertiary">
                {detail}
              </KitText>
            )}
          </span>
        </li>
      ))}
    </ol>
  );
}

/** What was booked. */
export function StayRows({ stay }: { stay: BookedStay }) {
  const texts = useTexts();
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
