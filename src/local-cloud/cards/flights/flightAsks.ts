import { cardListOf } from '../../../card-formats/entryCards.ts';
import { offersOn } from '../../../card-formats/flights/offersOn.ts';
import type { CardKind } from '../../../card-formats/resultCard.ts';
import type { CardAsks } from '../../scripted-bot/scriptFor.ts';
import type { Script, Turn } from '../../scripted-bot/turn.ts';
import { cardMessageOf } from '../cardMessage.ts';
import { sayWithCards } from '../cardScript.ts';
import { flightOrderOf } from '../orders/askedOrders.ts';
import { travelersOf } from '../orders/buyer.ts';
import { takeOrder } from '../orders/takeOrder.ts';
import type { Scene, Shown } from '../showcase.ts';
import { flightDetailShown, repricedShown, travelersShown } from './bookingCards.ts';
import { flightsShown } from './flightLists.ts';

const BOOKING_REQUEST = /<flight_booking_request>\{"v":1,"offerRef":"([^"]+)"/;

const show = <Kind extends CardKind>(turn: Turn, shown: Shown<Kind>) =>
  sayWithCards(turn, cardMessageOf([shown], shown.lead));

/** An offer from a list is priced again first; one that was just priced needs only its travelers. */
function book(turn: Turn, nowMs: number): Promise<void> {
  const offerId = BOOKING_REQUEST.exec(turn.prompt.text)?.[1];
  const cards = turn.transcript.record.rows.flatMap(({ entry }) => cardListOf(entry)?.items ?? []);
  for (const { card } of cards.toReversed()) {
    const offer = offersOn(card).find(({ id }) => id === offerId);
    if (offer && card.kind === 'flights') return show(turn, repricedShown(offer, card.search, nowMs));
    if (offer && card.kind === 'flight_detail')
      return show(
        turn,
        travelersShown(offer.id, travelersOf(turn.account, card.search.passengers.adults), nowMs),
      );
  }
  return turn.say('I can’t find that flight any more. Shall I search again?');
}

const takeTravelers: Script = async (turn) => {
  const order = flightOrderOf(turn);
  if (!order) return turn.say('I can’t find the flight that those details are for.', { pieces: 10 });
  await turn.say('Thank you, that is all the airline needs.', { pieces: 5 });
  await takeOrder(turn, order);
};

/** What the buttons of the flight cards send. */
export function flightAsks(sceneOf: (variant: string) => Scene): CardAsks {
  const list =
    (variant: string): Script =>
    (turn) =>
      show(turn, flightsShown(sceneOf(variant)));
  return [
    [BOOKING_REQUEST, (turn) => book(turn, sceneOf('').nowMs)],
    [/^<flight_travelers_reply>/, takeTravelers],
    [/^(Refresh these flight prices|Find current prices for this flight|Search only flights at)/, list('')],
    [/^Search the airports you skipped/, list('cardiff')],
    [/^Find a return flight/, list('return')],
    [/^Check the price of this flight again/, (turn) => show(turn, flightDetailShown(sceneOf('')))],
  ];
}
