import { expect, test, vi } from 'vitest';
import type { PlaceDetailsAnswer, PlacesAreaAnswer } from '../../../contracts/coordinator/cardLookups.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { createPlaceDetailsStore, placeKeyText } from './placeDetails.ts';
import { createPlacesAreaSearchStore } from './placesAreaSearch.ts';

const card = { agentId: 'a', sessionId: '', entryId: 'e', entryTimestampMs: 1, cardIndex: 0 };
const requestOf = (place: number) => ({ ...card, placeId: `p${place}` });

function detailsAnswering(answer: PlaceDetailsAnswer) {
  const getPlaceDetails = vi.fn(async () => answer);
  const clock = createManualClock();
  const store = createPlaceDetailsStore({
    source: { getPlaceDetails },
    clock,
    reports: { reportClientFailure() {} },
  });
  const load = (place: number) => {
    store.load(requestOf(place));
    return clock.advance(0);
  };
  return {
    store,
    load,
    getPlaceDetails,
    cellOf: (place: number) => store.snapshotsFor(placeKeyText(requestOf(place))),
  };
}

test.each([
  [{ status: 'found', details: {} }, 'ready', 1],
  [{ status: 'rate_limited' }, 'ready', 2],
  [{ status: 'not_on_card' }, 'unavailable', 1],
  [{ status: 'failed' }, 'failed', 1],
] as const)('details answered with %j are %s, and two loads ask %i times', async (answer, status, calls) => {
  const { load, cellOf, getPlaceDetails } = detailsAnswering(answer);
  await load(0);
  await load(0);
  expect(cellOf(0).get().status).toBe(status);
  expect(getPlaceDetails).toHaveBeenCalledTimes(calls);
});

test('the 33rd place drops the least recently used one that isn’t on screen, and a reset drops all', async () => {
  const { store, load, cellOf } = detailsAnswering({ status: 'found', details: {} });
  const onChange = vi.fn();
  cellOf(0).subscribe(onChange);
  for (let place = 0; place < 32; place++) await load(place);
  await load(1);
  await load(32);
  expect([0, 1, 3, 2].map((place) => cellOf(place).get().status)).toEqual([
    'ready',
    'ready',
    'ready',
    'loading',
  ]);
  onChange.mockClear();
  store.reset();
  expect([cellOf(0).get().status, onChange.mock.calls.length]).toEqual(['loading', 1]);
});

test('only the newest area search counts, and a failed one keeps what was found', async () => {
  const answers = [0, 1, 2].map(() => Promise.withResolvers<PlacesAreaAnswer>());
  const waiting = answers.map(({ promise }) => promise);
  const store = createPlacesAreaSearchStore({ source: { searchPlacesArea: () => waiting.shift()! } });
  const area = { southWest: { latitude: 0, longitude: 0 }, northEast: { latitude: 1, longitude: 1 } };
  const found = { kind: 'places' as const, places: [] };
  const [older, newer] = [store.search(card, area, 'en'), store.search(card, area, 'en')];
  answers[1]?.resolve({ status: 'found', card: found });
  await newer;
  answers[0]?.resolve({ status: 'empty' });
  await older;
  expect(store.stateOf(store.snapshots.get(), card).phase).toBe('found');
  answers[2]?.resolve({ status: 'rate_limited' });
  await store.search(card, area, 'en');
  expect(store.stateOf(store.snapshots.get(), card)).toEqual({ phase: 'failed', found, searched: area });
});
