import { expect, test } from 'vitest';
import {
  type FlightTravelersCard,
  readFlightTravelersCard,
} from '../../../../../card-formats/flights/flightTravelers.ts';
import { readFlightTravelersReply } from '../../../../../card-formats/flights/flightTravelersReply.ts';
import { sampleCards } from '../../../../../card-formats/samples/sampleCards.ts';
import type { TranscriptEntry } from '../../../../../card-formats/transcriptEntry.ts';
import { hasNewerFlightOrder, travelersReplyIn } from './laterEntries.ts';
import { dialledNumberOf, withCallingCodeOf } from '../../../../platform/app-kit/fields/phoneCountry.ts';
import { checkTravelerField } from './travelerFields.ts';
import { emptyDraftOf, issuesOf, travelersReplyTextOf } from './travelersDraft.ts';

const nowMs = new Date(2027, 2, 1, 0, 30).getTime();
const tooLong = { refusal: { reason: 'too_long', maxChars: 3 } } as const;

test.each([
  ['familyName', ' ', {}, 'required'],
  ['familyName', '', tooLong, 'too_long'],
  ['familyName', 'Vale', tooLong, 'too_long'],
  ['familyName', 'a'.repeat(5000), {}, 'too_long'],
  ['familyName', 'O’Néill Jr.', { nameLetters: 'latin' }, undefined],
  ['familyName', 'Vale Jr.', {}, 'characters'],
  ['familyName', "O'Neill", { nameLetters: 'ascii' }, 'letters'],
  ['givenName', 'Иван', { nameLetters: 'latin' }, 'letters'],
  ['bornOn', '2027-03-01', {}, undefined],
  ['bornOn', '2027-03-02', {}, 'future_date'],
  ['bornOn', '0087-03-02', {}, 'date'],
  ['email', 'ada@', {}, 'email'],
  ['phone', '+123456', {}, 'phone'],
  ['phone', '1234567', {}, 'phone_country'],
  ['phone', '+49 (0)171 / 234 56 78', {}, undefined],
  ['phone', '\u202a+49 171 – 234 56 78\u202c', {}, undefined],
] as const)('checks the field %s, case %#', (field, value, rules, issue) =>
  expect(checkTravelerField(field, value, { ...rules, nowMs })?.kind).toBe(issue),
);

const card: FlightTravelersCard = {
  ...sampleCards.flight_travelers,
  missing: [{ traveler: 0, fields: ['familyName', 'phone'] }],
  nameLetters: 'latin',
};
const values = {
  '0.familyName': ' O’Neill Jr. ',
  '0.phone': '+44 (0) 7700 900-123',
  '0.email': 'not@asked.example',
};
const reply = travelersReplyTextOf(card, { ...emptyDraftOf(card), values, saveToProfile: true });

test('a reply can be parsed back, with only what the card asked for and offered', () =>
  expect(readFlightTravelersReply(reply)).toEqual({
    v: 1,
    offerId: card.offerId,
    travelers: [{ traveler: 0, familyName: "O'Neill Jr", phone: '+447700900123' }],
  }));

test('a field that the airline has refused says why at once, and is held to the airline’s limit', () => {
  const missing = [{ traveler: 0, fields: ['familyName'], refusals: { familyName: tooLong.refusal } }];
  const refused = readFlightTravelersCard({ ...card, missing });
  if (!refused) throw new Error('The card does not read.');
  const draft = emptyDraftOf(refused);
  expect(draft.shownIssues).toEqual(['0.familyName']);
  for (const familyName of ['', 'Vale'])
    expect(issuesOf(refused, { ...draft, values: { '0.familyName': familyName } }, nowMs)).toEqual(
      new Map([['0.familyName', { kind: 'too_long', maxChars: 3 }]]),
    );
});

const withCard = (id: string, shown: object): TranscriptEntry => ({
  kind: 'send-message',
  id,
  message: { type: 'text', content: '- A card', cards: { items: [{ card: shown }], start: 0 } },
});

function order(departsAt: string): TranscriptEntry {
  const flights = [
    {
      flightNumber: 'ZZ412',
      origin: 'AMS',
      destination: 'LIS',
      departsAt,
      arrivesAt: departsAt,
      durationMinutes: 180,
    },
  ];
  const widget = { order: { orderId: 'order', merchant: { name: 'Heron Air' }, flights } };
  return { kind: 'send-message', id: 'order', message: { type: 'widget', widget } };
}

const answer: TranscriptEntry = { kind: 'message', id: 'answer', role: 'user', content: reply };

test.each([
  ['its reply', [answer], true, false],
  ['a second card, and the reply to that', [withCard('again', card), answer], false, true],
  ['an order of its flights', [order('2027-04-12T08:05')], false, true],
  ['an order of other flights', [order('2027-05-01T08:05')], false, false],
])('whether a card is answered or overtaken by %s', (_, later, isAnswered, isOvertaken) => {
  const entries = [withCard('offer', sampleCards.flight_detail), withCard('card', card), ...later];
  const asked = { entryId: 'card', offerId: card.offerId };
  expect(travelersReplyIn(entries, asked) !== undefined).toBe(isAnswered);
  expect(hasNewerFlightOrder(entries, asked)).toBe(isOvertaken);
});

test.each([
  ['GB', '07700 900123', '+44 7700 900123'],
  ['CH', '+41 41 410 12 34', '+41 41 410 12 34'],
  ['AT', '+41 41', '+43 41'],
  ['IT', '06 6988 4857', '+39 06 6988 4857'],
  ['PT', '+44 912 345 678', '+351 912 345 678'],
  ['GB', '+44 (0)20 7946 0000 x12', '+44 20 7946 0000 x12'],
  ['IN', '०९८७६५ ४३२१०', '+91 9876543210'],
  ['JP', '＋８１ ９０ １２３４ ５６７８', '+81 9012345678'],
  ['US', '', '+1 '],
])('choosing %s makes "%s" read "%s"', (region, typed, phone) => {
  expect(withCallingCodeOf(region, typed)).toBe(phone);
});

test('two phone numbers typed one after the other aren’t read as one', () => {
  expect(dialledNumberOf('+44 7700 900123+44 7700 900456', 'GB')).toBeNull();
});
