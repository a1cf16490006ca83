import type { OrderFlight } from '../../../card-formats/orders/orderLines.ts';
import { DAY_MS } from '../../../foundation/timing/durations.ts';
import { airlineOfFlightNumber } from '../../chat/cards/flights/booking/airlineSites.ts';
import { airportDayText, airportTimeText, timedFlightOf } from '../../chat/cards/flights/journeys.ts';
import { AirlineMark } from '../../chat/cards/travel/AirlineMark.tsx';
import { arrivalTimeText } from '../../chat/cards/travel/clockTexts.ts';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTexts, useTranslate } from '../../platform/messages/useTranslate.ts';
import { DetailLines } from './ChargesList.tsx';
import { text } from './messages.ts';
import './payments.css';

const waitMsBetween = (landed: OrderFlight, next: OrderFlight): number =>
  Date.parse(`${next.departsAt}Z`) - Date.parse(`${landed.arrivesAt}Z`);

/** Nobody waits a whole day for a connection, so a longer stop is a destination. */
export function journeysOf(legs: readonly OrderFlight[]): OrderFlight[][] {
  const chains: OrderFlight[][] = [];
  for (const leg of legs) {
    const last = chains.at(-1)?.at(-1);
    if (last?.destination === leg.origin && waitMsBetween(last, leg) < DAY_MS) chains.at(-1)?.push(leg);
    else chains.push([leg]);
  }
  return chains.flatMap(partedWhereItTurns);
}

/** Flights that end where they began are a return trip, even within one day. They turn back at the longest stop. */
function partedWhereItTurns(chain: OrderFlight[]): OrderFlight[][] {
  if (chain.length < 2 || chain[0]?.origin !== chain.at(-1)?.destination) return [chain];
  const waits = chain.slice(1).map((leg, index) => waitMsBetween(chain[index] ?? leg, leg));
  const turn = waits.indexOf(Math.max(...waits)) + 1;
  return [chain.slice(0, turn), chain.slice(turn)];
}

/** One direction in a line: "BRS → OPO · ZZ 412 · Fri 9 Oct, 7:15 – 9:35". */
function JourneyLine({ legs }: { legs: readonly OrderFlight[] }) {
  const { locale } = useTexts();
  const [first, last] = [legs[0], legs.at(-1)];
  if (!first || !last) return null;
  const airline = airlineOfFlightNumber(first.flightNumber);
  const whole = timedFlightOf(first.origin, first.departsAt, last.destination, last.arrivesAt);
  const departs = `${airportDayText(first.departsAt, locale)}, ${airportTimeText(first.departsAt, locale)}`;
  const facts = [
    `${first.origin} → ${last.destination}`,
    legs.map(({ flightNumber }) => flightNumber).join(' + '),
    `${departs} – ${arrivalTimeText(whole, locale)}`,
  ];
  return (
    <span className="tamb-payment-method">
      {airline?.logoUrl && <AirlineMark airline={airline} size="sm" />}
      <bdi>{facts.join(' · ')}</bdi>
    </span>
  );
}

/** Each flight of a journey with a change of planes. */
const FlightLines = ({ legs }: { legs: readonly OrderFlight[] }) => {
  const { locale } = useTexts();
  return (
    <span className="tamb-flight-lines" data-checkout-flight-lines>
      {legs.map(({ flightNumber, origin, departsAt, destination, arrivesAt }, index) => {
        const arrives = arrivalTimeText(timedFlightOf(origin, departsAt, destination, arrivesAt), locale);
        return (
          <KitText key={index} level="label" color="tertiary">
            {airportDayText(departsAt, locale)} ·{' '}
            <bdi dir="ltr">
              {`${origin} ${airportTimeText(departsAt, locale)} → ${destination} ${arrives}`}
            </bdi>{' '}
            · <bdi>{flightNumber}</bdi>
          </KitText>
        );
      })}
    </span>
  );
};

export function JourneysList({ legs }: { legs: readonly OrderFlight[] }) {
  const say = useTranslate();
  const journeys = journeysOf(legs);
  return (
    <DetailLines
      lines={journeys.map((journey, index) => ({
        label: say(journeys.length === 1 ? text.flight : index === 0 ? text.out : text.back),
        value: (
          <>
            <JourneyLine legs={journey} />
            {journey.length > 1 && <FlightLines legs={journey} />}
          </>
        ),
      }))}
    />
  );
}
