import { create } from '@bufbuild/protobuf';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { cardListOf } from '../../../../card-formats/entryCards.ts';
import { realClock } from '../../../../foundation/clock.ts';
import { englishTexts } from '../../../../foundation/messages/testing/englishTexts.ts';
import { botIds } from '../../../../local-cloud/world/setup/startingIds.ts';
import {
  OrvoBotVirtualCardOutcome as Outcome,
  PaymentsMethods,
  ResolveOrvoBotVirtualCardApprovalResponseSchema,
} from '../../../../proto/duzaziru/v1/payments_pb.js';
import { serviceOf } from '../../../../proto/serviceOf.ts';
import { type BackendBench, openBackendBench } from '../../../accounts/backend/testing/backendBench.ts';
import { createUserProfileClient } from '../../../commerce/clients/userProfile.ts';
import type { ServerRequests } from '../../../hostArea.ts';
import { botClient } from '../../clients/botClient.ts';
import { conversationActions } from './conversationActions.ts';
import { flightActions } from './flightActions.ts';
import { placeActions } from './placeActions.ts';
import { productActions } from './productActions.ts';
import { virtualCardActions, virtualCardAnswerOf } from './virtualCardActions.ts';

const [email, agentId] = ['ada@example.test', botIds.server];
const requests: ServerRequests = {
  ...conversationActions({ clock: realClock }),
  ...placeActions,
  ...productActions,
  ...flightActions,
  ...virtualCardActions({ texts: englishTexts }),
};

let bench: BackendBench;
let accountSlot: string;
beforeAll(async () => {
  bench = await openBackendBench();
  accountSlot = await bench.signIn(email);
});
afterAll(() => bench.close());

const perform = (method: string, args?: object) =>
  requests[method]!(args, { access: bench.access, signal: new AbortController().signal });
const entries = () => bench.cloud.control.entries({ email, agentId });

async function showCard(kind: string) {
  await perform('sendPrompt', { agentId, clientNonce: kind, prompt: `card ${kind}` });
  const entry = await vi.waitUntil(async () =>
    (await entries()).find((each) => cardListOf(each)?.items[0]?.card.kind === kind),
  );
  return { agentId, entryId: entry.id, cardIndex: 0 };
}

test('places are found on their card, and each refusal keeps its name', async () => {
  const card = await showCard('places');
  const area = {
    southWest: { latitude: 38.7, longitude: -9.16 },
    northEast: { latitude: 38.73, longitude: -9.12 },
  };
  const elsewhere = { ...card, cardIndex: 1 };
  expect(await perform('searchPlacesArea', { ...card, area })).toMatchObject({ card: { kind: 'places' } });
  const placeId = 'the-harbour-table';
  expect(await perform('getPlaceDetails', { ...card, placeId })).toMatchObject({ status: 'found' });
  expect(await perform('searchPlacesArea', { ...elsewhere, area })).toEqual({ status: 'not_searchable' });
  expect(await perform('getPlaceDetails', { ...card, placeId: 'p' })).toEqual({ status: 'not_on_card' });
  expect(await perform('resolveAirlineCheckoutLink', { ...card, offerId: 'o' })).toEqual({
    status: 'no_match',
  });
});

test('a product is looked up, compared and tried on', async () => {
  const product = { ...(await showCard('shopping')), productIndex: 0 };
  const absent = { ...product, productIndex: 1 };
  expect(await perform('searchSimilarProducts', product)).toMatchObject({ card: { kind: 'shopping' } });
  expect(await perform('lookUpShoppingProduct', product)).toMatchObject({
    product: { about: expect.any(String) },
  });
  expect(await perform('searchSimilarProducts', absent)).toEqual({ status: 'not_searchable' });
  expect(await perform('lookUpShoppingProduct', absent)).toEqual({ status: 'not_found' });

  const variantOptions = { Colour: 'Blue' };
  const tryOn = () => perform('generateTryOnImage', { ...product, variantOptions });
  expect(await tryOn()).toEqual({ status: 'no_selfie' });
  const profile = createUserProfileClient({ access: bench.access });
  await profile.setSelfie({ imageDataUrl: 'data:image/png;base64,AA==', accountSlot });
  expect(await tryOn()).toMatchObject({ status: 'generated', image: { variantOptions } });
});

test.each([
  ['approved', 'denied', { status: 'approved', spendRequestId: expect.any(String) }],
  ['denied', 'approved', { status: 'denied' }],
])('a virtual card that was %s can’t be %s afterwards', async (resolution, other, answer) => {
  const payments = botClient(serviceOf('duzaziru.v1.OrvoBotService', PaymentsMethods), bench).service();
  const { requestId } = await payments.raiseOrvoBotVirtualCard({
    agentId,
    amountCents: 1850n,
    currency: 'EUR',
  });
  const card = { agentId, entryId: (await entries()).at(-1)?.id, requestId, paymentMethodId: 'everyday' };
  const resolve = (changes: object) => perform('resolveVirtualCardApproval', { ...card, ...changes });

  await expect(async () => resolve({ resolution: 'maybe' })).rejects.toThrow('resolution');
  expect(await resolve({ resolution: 'approved', paymentMethodId: 'savings' })).toMatchObject({
    status: 'failed',
  });
  expect(await resolve({ resolution })).toEqual(answer);
  expect(await resolve({ resolution: other })).toEqual({
    status: 'failed',
    message: 'This request is no longer pending.',
  });
  expect((await entries()).at(-1)).toMatchObject({ message: { approval: { status: resolution } } });
});

test('payment methods that can’t be used come with a reason', async () =>
  expect(await perform('listVirtualCardPaymentMethods')).toMatchObject({
    status: 'ok',
    paymentMethods: [
      { kind: 'card', isDefault: true },
      { kind: 'bank_account', ineligibleReason: expect.any(String) },
    ],
  }));

test.each([
  [{ outcome: Outcome.APPROVED }, { status: 'failed', message: expect.stringContaining('Try again') }],
  [{ outcome: Outcome.NEEDS_PASSKEY }, { status: 'needs_enrollment' }],
  [
    { outcome: Outcome.NEEDS_PASSKEY, enrolledCredentialIds: ['key'] },
    { status: 'needs_passkey', enrolledCredentialIds: ['key'] },
  ],
  [
    { outcome: 5 as Outcome, message: 'Paid' },
    { status: 'failed', message: expect.stringContaining('wallet') },
  ],
])('reads the reply %o to a virtual card’s approval', (reply, answer) =>
  expect(
    virtualCardAnswerOf(create(ResolveOrvoBotVirtualCardApprovalResponseSchema, reply), englishTexts),
  ).toEqual(answer),
);
