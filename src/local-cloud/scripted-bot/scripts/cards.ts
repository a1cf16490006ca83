import type { CardKind } from '../../../card-formats/resultCard.ts';
import { sampleCards } from '../../../card-formats/samples/sampleCards.ts';
import { isKeyOf } from '../../../foundation/validate/records.ts';
import type { Script, Turn } from '../turn.ts';

const LEAD = 'Here is what I found:\n\n';

/** What each sample card says, for where it isn't drawn. */
const LINES: Record<CardKind, string> = {
  weather: 'Lisbon: sunny, 24 °C',
  places: 'Jardim da Estrela',
  zell: 'Robin Vale on Zell',
  flights: 'Heron Air, Amsterdam to Lisbon at 08:05, €149',
  flight_detail: 'Heron Air 412 still costs €149',
  flight_travelers: 'The airline needs Robin Vale’s date of birth',
  hotels: 'Casa do Largo, €120 a night',
  hotel_detail: 'A double room at Casa do Largo, €240 with breakfast',
  car_rentals: 'A compact car from Tejo Cars, €70',
  car_rental_detail: 'A compact car from Tejo Cars; a child seat costs €8 a day',
  car_rental_locations: 'Tejo Cars has a counter at the airport',
  car_rental_location: 'Tejo Cars, airport',
  dining: 'Tasca Azul has a table for 2 at 19:45',
  shopping: 'Pocket atlas, €24.50 at Alder Books',
  shipment: 'Order A-1042 from Alder Books has shipped',
  purchase: 'Order placed, €24.50',
};

/** The cards come with the last update, once the list that they stand for is written. */
async function sayWithCards(turn: Turn, lines: string[], cards: object[]): Promise<void> {
  const content = LEAD + lines.map((line) => `- ${line}`).join('\n');
  await turn.say(content, { pieces: 6 });
  const said = turn.ownLast();
  const list = { items: cards.map((each) => ({ card: each })), start: LEAD.length };
  if (said) turn.transcript.update(said.id, { message: { type: 'text', content, cards: list } });
}

export const card: Script = (turn) => {
  const kind = turn.rest.trim() || 'weather';
  if (isKeyOf(sampleCards, kind)) return sayWithCards(turn, [LINES[kind]], [sampleCards[kind]]);
  if (kind === 'bad')
    return sayWithCards(
      turn,
      [LINES.weather, LINES.flights],
      [sampleCards.weather, { ...sampleCards.flights, offers: 'none' }],
    );
  return turn.say(
    `I know these cards: ${[...Object.keys(LINES), 'bad'].map((each) => `\`${each}\``).join(', ')}.`,
  );
};
