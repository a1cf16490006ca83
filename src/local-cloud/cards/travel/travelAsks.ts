import { cardListOf } from '../../../card-formats/entryCards.ts';
import type { CardKind } from '../../../card-formats/resultCard.ts';
import type { CardAsks } from '../../scripted-bot/scriptFor.ts';
import type { Turn } from '../../scripted-bot/turn.ts';
import { cardMessageOf } from '../cardMessage.ts';
import { sayWithCards } from '../cardScript.ts';
import { stayOrderOf } from '../orders/askedOrders.ts';
import { takeOrder } from '../orders/takeOrder.ts';
import type { Scene, Shown } from '../showcase.ts';
import { counterShown, rentalDetailShown, rentalsShown } from './cars.ts';
import { reservationShown } from './dining.ts';
import { hotelDetailShown, hotelsShown } from './hotels.ts';

const BOOK_A_TABLE = /^Book (?<name>.+) for \d+ at (?<hour>\d+):(?<minute>\d\d) (?<half>[AP]M) on /;
const JOIN_A_WAITLIST = /^Join the waitlist at (?<name>.+) for \d+$/;

const show = <Kind extends CardKind>(turn: Turn, shown: Shown<Kind>) =>
  sayWithCards(turn, cardMessageOf([shown], shown.lead));

function reserve(turn: Turn, request: RegExp, nowMs: number): Promise<void> {
  const { name, hour, minute, half } = request.exec(turn.prompt.text)?.groups ?? {};
  const time = hour && `${String((Number(hour) % 12) + (half === 'PM' ? 12 : 0)).padStart(2, '0')}:${minute}`;
  const cards = turn.transcript.record.rows.flatMap(({ entry }) => cardListOf(entry)?.items ?? []);
  for (const { card } of cards.toReversed()) {
    if (card.kind !== 'dining') continue;
    const restaurant = card.restaurants.find((each) => each.name === name);
    const slot = restaurant?.slots.find((each) => each.time === time);
    if (restaurant && (slot || !time)) return show(turn, reservationShown(card, restaurant, slot, nowMs));
  }
  return turn.say('I can’t find that table any more. Shall I search again?');
}

/** What the buttons of the hotel, car and dining cards send. */
export function travelAsks(sceneOf: (variant: string) => Scene): CardAsks {
  const showing = <Kind extends CardKind>(
    request: RegExp,
    shown: (scene: Scene, id?: string) => Shown<Kind>,
  ): CardAsks[number] => [
    request,
    (turn) => show(turn, shown(sceneOf(''), request.exec(turn.prompt.text)?.[1])),
  ];
  return [
    showing(/<hotel_rates_request>\{"v":1,"hotelRef":"([^"]+)"/, hotelDetailShown),
    [
      /<hotel_booking_request>/,
      async (turn) => {
        const order = stayOrderOf(turn);
        if (order) await takeOrder(turn, order);
        else await turn.say('I can’t find that room any more.', { pieces: 5 });
      },
    ],
    showing(/<car_rental_detail_request>\{"v":1,"rentalRef":"([^"]+)"/, rentalDetailShown),
    [/^Add these extras to the /, (turn) => turn.say('I’ll ask for them when I book it.', { pieces: 5 })],
    showing(/<car_rental_location_request>\{"v":1,"locationRef":"([^"]+)"/, counterShown),
    showing(/^Refresh these hotel prices/, hotelsShown),
    showing(/^Refresh these rental car prices/, rentalsShown),
    [BOOK_A_TABLE, (turn) => reserve(turn, BOOK_A_TABLE, sceneOf('').nowMs)],
    [JOIN_A_WAITLIST, (turn) => reserve(turn, JOIN_A_WAITLIST, sceneOf('').nowMs)],
  ];
}
