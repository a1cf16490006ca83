import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ArgsOf, MainEdgeMethod, ResultOf } from '../../contracts/host/mainEdge.ts';
import { PASSKEY_CEREMONY_MS, PASSKEY_POLL_MS, PASSKEY_REFUSALS } from '../../contracts/host/passkeyPages.ts';
import { ORVO_BOT_VAULT_REFUSED } from '../../contracts/host/vault.ts';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import { backendRefusal } from '../../local-cloud/serving/faults.ts';
import { PHOTOGRAPHED_CARD } from '../../local-cloud/vault/lookupMethods.ts';
import { botIds } from '../../local-cloud/world/setup/startingIds.ts';
import { OrvoBotVaultItemKind as Kind, VaultMethods } from '../../proto/duzaziru/v1/vault_pb.js';
import { serviceOf } from '../../proto/serviceOf.ts';
import { runForCaller } from '../accounts/backend/callers.ts';
import { type BackendBench, openBackendBench } from '../accounts/backend/testing/backendBench.ts';
import { botClient } from '../bot-services/clients/botClient.ts';
import { createCommerceArea } from './area.ts';

const CARD = { cc_number: '4242424242424242', cc_exp: '04/31', cc_csc: '737', cc_name: 'Ada' };
const LOGIN = {
  title: 'Shop',
  username: 'ada',
  notes: '',
  sites: ['shop.test'],
  password: 'hunter2-hunter2',
};
const ADDRESS = {
  line1: '1 Main St',
  line2: '',
  city: 'Salem',
  region: 'OR',
  postalCode: '97301',
  country: 'US',
};

let bench: BackendBench;
let accountSlot: string;
let clock: ReturnType<typeof createManualClock>;
let opened: string[];
let depart: (() => void) | null;
let host: { [Method in MainEdgeMethod]: (args?: ArgsOf<Method>) => Promise<ResultOf<Method>> };
beforeEach(async () => {
  bench = await openBackendBench();
  accountSlot = await bench.signIn('ada@example.test');
  clock = createManualClock();
  opened = [];
  const { handlers, noteAccountDeparted } = createCommerceArea({
    access: bench.access,
    gates: { checkFeatureGate: () => true },
    clock,
    platform: 'linux',
    websiteUrl: bench.cloud.addresses.website,
    openOutside: async (url) => void opened.push(url),
    usesBuiltInAddresses: false,
  });
  depart = noteAccountDeparted;
  host = Object.assign({}, ...handlers);
});
afterEach(() => bench.close());

test('vault items can be saved, changed and removed, and their secrets are never shown again', async () => {
  const login = await host.putOrvoBotVaultCredential({ id: '', ...LOGIN });
  const { id } = await host.createOrvoBotVaultCard({ values: CARD, accountSlot });
  const contact = {
    ...ADDRESS,
    name: 'Ada',
    phone: '555',
    email: 'a@b.test',
    more: { emails: [], phones: ['556'] },
  };
  const home = await host.putOrvoBotVaultContact({ id: '', title: 'Home', contact });
  const edit = {
    holderName: 'A. L.',
    nickname: 'Travel',
    billingAddress: ADDRESS,
    billingAddressId: home.id,
  };
  await host.updateOrvoBotVaultCard({ id, expiry: '05/32', ...edit });
  const items = await host.listOrvoBotVaultCredentials();
  expect(items).toEqual([
    login,
    expect.objectContaining({ card: { brand: 'visa', last4: '4242', expMonth: 5, expYear: 2032, ...edit } }),
    { ...home, contact },
  ]);
  expect(JSON.stringify([items, await bench.cloud.control.calls()])).not.toMatch(/4242 ?4242|"737"|hunter2/);

  for (const method of [{ kind: 'shop_pay' }, { kind: 'vault_card', credentialId: id }] as const) {
    await host.setOrvoBotDefaultPaymentMethod({ method });
    expect(await host.getOrvoBotDefaultPaymentMethod()).toEqual(method);
  }
  await host.deleteOrvoBotVaultCredential({ id });
  expect(await host.listOrvoBotVaultCredentials()).toEqual([login, home]);
  expect(await host.getOrvoBotDefaultPaymentMethod()).toBeNull();

  // `defaultShipping` isn't shown in the app, and stays as it was.
  await host.putOrvoBotVaultContact({ id: home.id, title: 'Flat', contact });
  const vault = botClient(serviceOf('duzaziru.v1.OrvoBotService', VaultMethods), { access: bench.access });
  const { credentials } = await vault.service().listOrvoBotVaultCredentials({ includeKinds: [Kind.CONTACT] });
  expect(credentials).toMatchObject([{ title: 'Flat', contact: { defaultShipping: true } }]);
});

test('a team Bot’s logins and the user’s own stay apart', async () => {
  const serverId = botIds.server;
  const own = await host.putOrvoBotVaultCredential({ id: '', ...LOGIN });
  const shared = await host.putTeamBotVaultLogin({ serverId, id: '', ...LOGIN });
  expect(await host.listTeamBotVaultLogins({ serverId })).toEqual([shared]);
  await expect(host.deleteTeamBotVaultLogin({ serverId, id: own.id })).rejects.toThrow('no longer');
  await host.deleteTeamBotVaultLogin({ serverId, id: shared.id });
  expect(await host.listOrvoBotVaultCredentials()).toEqual([own]);
});

test('a refusal keeps its text; any other failure loses it', async () => {
  const { control } = bench.cloud;
  const save = (cc_number: string) =>
    host.createOrvoBotVaultCard({ values: { ...CARD, cc_number }, accountSlot });
  await expect(save('4242')).rejects.toMatchObject({
    code: ORVO_BOT_VAULT_REFUSED,
    detail: 'That isn’t a card number.',
  });
  await control.setFault({ call: 'CreateOrvoBotVaultCard', times: 1, does: backendRefusal('unavailable') });
  await expect(save(CARD.cc_number)).rejects.toMatchObject({ message: '[unavailable] The call failed.' });

  const logins = [{ ...LOGIN, title: 'refuse' }, LOGIN];
  expect(await host.createOrvoBotVaultLogins({ logins, accountSlot })).toEqual([
    { kind: 'refused', message: 'The vault didn’t take this login.' },
    { kind: 'imported' },
  ]);
  await control.setHabits({ isVaultFull: true });
  expect(await host.createOrvoBotVaultLogins({ logins: [LOGIN], accountSlot })).toEqual([
    { kind: 'vault_full' },
  ]);
});

test('what was entered for one account never reaches the next', async () => {
  const imageDataUrl = 'data:image/png;base64,AA==';
  expect(await host.setOrvoBotUserProfileSelfie({ imageDataUrl, accountSlot })).toEqual({
    selfie: { imageUrl: imageDataUrl },
  });
  const { control } = bench.cloud;
  const contact = { ...ADDRESS, name: 'Ada', phone: '', email: '' };
  const { id } = await host.putOrvoBotVaultContact({ id: '', title: 'Home', contact });
  const call = 'ListOrvoBotVaultCredentials';
  await control.setFault({ call, does: { kind: 'hold-reply' } });
  const change = () => host.putOrvoBotVaultContact({ id, title: 'Flat', contact });
  const changing = expect(runForCaller(accountSlot, change)).rejects.toThrow('account changed');
  await control.waitForCalls({ call, count: 1 });
  await bench.signIn('bob@example.test');
  await control.clearFaults();
  await changing;
  for (const write of [
    () => host.createOrvoBotVaultCard({ values: CARD, accountSlot }),
    () => host.createOrvoBotVaultLogins({ logins: [LOGIN], accountSlot }),
    () => host.setOrvoBotUserProfileSelfie({ imageDataUrl, accountSlot }),
    () => host.deleteOrvoBotUserProfileSelfie({ accountSlot }),
    () => host.deleteOrvoBotTryOnImage({ productId: 'p', id: 'i', accountSlot }),
  ])
    await expect(write()).rejects.toThrow();
  expect([await host.listOrvoBotVaultCredentials(), await host.getOrvoBotUserProfile()]).toEqual([
    [],
    { selfie: null },
  ]);
});

test('the backend reads card photos and looks up addresses', async () => {
  const photos = [{ image: Uint8Array.of(1), mimeType: 'image/png' }];
  const read = () => host.readOrvoBotCardPhoto({ readId: 'r', photos });
  expect(await read()).toEqual({ outcome: 'read', ...PHOTOGRAPHED_CARD });
  const [replaced, cancelled] = [read(), read()];
  await host.cancelOrvoBotCardPhotoRead({ readId: 'r' });
  await expect(cancelled).rejects.toThrow('canceled');
  expect((await replaced).outcome).toBe('read');
  for (const outcome of ['not_found', 'unavailable', 'rate_limited', 'refused', 'invalid_photo'] as const) {
    await bench.cloud.control.setHabits({ cardPhotoOutcome: outcome });
    expect(await read()).toEqual({ outcome });
  }

  const suggest = () => host.suggestAddresses({ query: '120 alder st', sessionToken: 's' });
  const found = await suggest();
  const [suggestion] = found.outcome === 'suggested' ? found.suggestions : [];
  expect(await host.resolveAddress({ suggestion: suggestion!, sessionToken: 's' })).toMatchObject({
    parts: { street: '120 Alder Street', state: 'CA', postalCode: '94110', countryCode: 'US' },
  });
  await bench.cloud.control.setFault({
    call: 'SuggestOrvoBotAddresses',
    times: 1,
    does: backendRefusal('unavailable'),
  });
  expect(await suggest()).toEqual({ outcome: 'unavailable' });
});

test('a passkey is added only when its page is approved', async () => {
  expect(await host.startPasskeyEnrollment()).toEqual({ status: 'sent' });
  expect(await host.startPasskeyEnrollment()).toMatchObject({ status: 'cooldown' });
  expect(await host.verifyPasskeyEnrollmentCode({ code: '000000' })).toMatchObject({ status: 'rejected' });
  const verified = await host.verifyPasskeyEnrollmentCode({ code: '123456' });
  const enrollmentTicket = verified.status === 'verified' ? verified.enrollmentTicket : '';

  async function ceremony(act: (id: string, page: URL) => Promise<unknown>) {
    const begun = await host.beginPasskeyRegistration({ enrollmentTicket });
    if (begun.status !== 'begun') return begun.status;
    const { ceremonyId, ceremonyPath: path, ceremonyToken: token } = begun.ceremony;
    let ending: string | undefined;
    void host.runPasskeyCeremony({ ceremonyId, path, token }).then(
      () => (ending = 'confirmed'),
      ({ code }) => (ending = code),
    );
    await act(ceremonyId, new URL(opened.at(-1) ?? ''));
    await vi.waitUntil(() => clock.advance(PASSKEY_POLL_MS).then(() => ending));
    return ending;
  }
  const press = (answer: string) => (_: string, page: URL) =>
    fetch(page, { method: 'POST', body: new URLSearchParams(`${page.hash.slice(1)}&answer=${answer}`) });

  expect(await ceremony((ceremonyId) => host.cancelPasskeyCeremony({ ceremonyId }))).toBe(
    PASSKEY_REFUSALS.cancelled,
  );
  expect(await ceremony(async () => depart?.())).toBe(PASSKEY_REFUSALS.cancelled);
  expect(await ceremony(() => clock.advance(PASSKEY_CEREMONY_MS))).toBe(PASSKEY_REFUSALS.expired);
  expect(await ceremony(press('refuse'))).toBe(PASSKEY_REFUSALS.failed);
  expect(await host.listPasskeys()).toEqual([]);
  await bench.cloud.control.setFault({
    call: 'GetPasskeyCeremonyStatus',
    times: 1,
    does: backendRefusal('unavailable'),
  });
  expect(await ceremony(press('approve'))).toBe('confirmed');
  expect(await ceremony(press('approve'))).toBe('expired');

  const [passkey] = await host.listPasskeys();
  await host.revokePasskey({ credentialId: passkey!.credentialId });
  expect(await host.listPasskeys()).toEqual([]);
  expect(JSON.stringify(await bench.cloud.control.calls())).not.toMatch(
    new RegExp(`"123456"|${enrollmentTicket}`),
  );
});
