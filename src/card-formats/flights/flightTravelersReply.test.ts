import { expect, test } from 'vitest';
import { readFlightTravelersReply } from './flightTravelersReply.ts';

const replyWith = (fields: object, indent?: number) =>
  `<flight_travelers_reply>${JSON.stringify({ v: 1, offerId: 'o', travelers: [], ...fields }, null, indent)}</flight_travelers_reply>`;

test('a reply is trimmed, and keeps only what was filled in or ticked', () => {
  const travelers = [{ traveler: 8, givenName: '  ', familyName: ' Vale ', gender: 'female' }];
  expect(
    readFlightTravelersReply(` ${replyWith({ travelers, useGivenContact: false, saveToProfile: true })}\n`),
  ).toStrictEqual({
    v: 1,
    offerId: 'o',
    travelers: [{ traveler: 8, familyName: 'Vale', gender: 'female' }],
    saveToProfile: true,
  });
});

test.each([
  replyWith({}, 1),
  replyWith({ unknown: 1 }),
  replyWith({ travelers: [{ traveler: 0, unknown: 1 }] }),
  replyWith({ travelers: [{ traveler: 9 }] }),
  replyWith({ travelers: [{ traveler: 0, email: null }] }),
  replyWith({ travelers: [{ traveler: 0 }, { traveler: 0 }] }),
  replyWith({ offerId: '<flight_travelers_reply>' }),
  '<flight_travelers_reply>{</flight_travelers_reply>',
])('%j is an ordinary message', (text) => expect(readFlightTravelersReply(text)).toBeUndefined());
