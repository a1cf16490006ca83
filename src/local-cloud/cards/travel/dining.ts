import type { DiningCard, DiningOutcome, Restaurant } from '../../../card-formats/dining/dining.ts';
import { reservationOutcomeText } from '../../../card-formats/dining/diningTexts.ts';
import { MINUTE_MS } from '../../../foundation/timing/durations.ts';
import { dateIn } from '../flights/timetable.ts';
import type { Scene, Shown } from '../showcase.ts';
import { LONGEST_NAME } from './prices.ts';

/** Id of a restaurant that holds a table only against a card. */
const WANTS_A_CARD = 'sal-e-brasa';

/** The variant `odd` has long names and no photos. */
export function diningShown({ picture, nowMs, variant }: Scene): Shown<'dining'> {
  const date = dateIn(21, nowMs);
  const restaurant = (
    id: string,
    name: string,
    facts: string[],
    rating: Restaurant['rating'],
    times: string[],
  ) => ({
    id,
    url: `https://dining.example/${id}`,
    bookable: true,
    slots: times.map((time) => ({ date, time })),
    ...(variant === 'odd'
      ? { name: LONGEST_NAME }
      : { name, facts, rating, photoUrl: picture('dish', name) }),
  });
  const restaurants: Restaurant[] = [
    {
      ...restaurant('tasca-azul', 'Tasca Azul', ['Portuguese', '€€'], { value: 4.5, count: 812 }, [
        '19:00',
        '19:30',
        '19:45',
        '20:30',
      ]),
      address: 'Rua da Fonte Taurina 44, Porto',
    },
    restaurant(WANTS_A_CARD, 'Sal e Brasa', ['Seafood', '€€€'], { value: 5, count: 246 }, ['19:15', '20:00']),
    {
      ...restaurant('horta', 'A Horta', ['Vegetarian', '€'], { value: 4, count: 531 }, []),
      waitlist: { state: 'open', waitMinutes: { min: 15, max: 25 } },
      isTest: true,
    },
  ];
  return {
    lead: 'For your first evening, **Tasca Azul** has a table at half past seven.',
    line: 'Tasca Azul, Sal e Brasa and A Horta',
    card: { kind: 'dining', v: 1, provider: 'yelp', partySize: 2, date, time: '19:30', restaurants },
  };
}

/** What comes of asking for a slot, or without one for the waitlist. */
export function reservationShown(
  card: DiningCard,
  restaurant: Restaurant,
  slot: Restaurant['slots'][number] | undefined,
  nowMs: number,
): Shown<'dining'> {
  const { partySize } = card;
  const answer = (lead: string, outcome: DiningOutcome) => ({
    lead,
    line: `${restaurant.name}: ${reservationOutcomeText('Yelp', outcome)}`,
    card: {
      ...card,
      ...(slot && { date: slot.date, time: slot.time }),
      restaurants: [{ ...restaurant, outcome }],
    },
  });
  if (!slot)
    return answer('You’re on the list.', {
      kind: 'waitlisted',
      partySize,
      arriveByMs: Math.round(nowMs) + 15 * MINUTE_MS,
    });
  if (restaurant.id === WANTS_A_CARD)
    return answer('This one needs a last step from you.', {
      kind: 'card_required',
      partySize,
      ...slot,
      reserveUrl: `${restaurant.url}/reserve`,
    });
  return answer('The table is yours.', { kind: 'reserved', partySize, ...slot });
}
