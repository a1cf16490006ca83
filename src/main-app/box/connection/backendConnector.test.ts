import { create, fromBinary, type MessageInitShape, toBinary } from '@bufbuild/protobuf';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { backendRefusal } from '../../../local-cloud/serving/faults.ts';
import { RecreateTambBoxRequestSchema } from '../../../proto/duzaziru/v1/box_pb.js';
import { type ErrorDetails_DetailsSchema, ErrorDetailsSchema } from '../../../proto/duzaziru/v1/shared_pb.js';
import { type BackendBench, openBackendBench } from '../../accounts/backend/testing/backendBench.ts';
import { backendHeaders } from '../../../contracts/host/backendWire.ts';
import { createBackendConnector } from './backendConnector.ts';
import { toSourceFailure } from './boxRefusal.ts';

let bench: BackendBench;
beforeEach(async () => {
  bench = await openBackendBench();
  await bench.signIn('ada@example.test');
});
afterEach(() => bench.close());

function open(fetch = bench.access.fetch) {
  const clock = createManualClock();
  const account = { generation: 0 };
  const heard: unknown[] = [];
  const connector = createBackendConnector({
    access: () => ({ ...bench.access, fetch }),
    accountGeneration: () => account.generation,
    parkMode: () => 'away',
    credentials: { issue: async () => null, forgetBoxCredential() {} },
    noteBackendUpdateRequirement: (isRequired) => void heard.push(isRequired ? 'update' : 'no-update'),
    noteBackendObservation: (observation) => void heard.push(observation),
    onEnsured() {},
    clock,
  });
  return { clock, account, heard, connector };
}
const refuse = (...refusal: Parameters<typeof backendRefusal>) =>
  bench.cloud.control.setFault({ call: 'EnsureTambBox', times: 1, does: backendRefusal(...refusal) });
const callCount = async () => (await bench.sent('EnsureTambBox')).length;

test('a block holds for its time, and for its account only', async () => {
  const { clock, account, connector } = open();
  await refuse('permission_denied', { hint: 'TAMB_BOX_BLOCKED', retryAfterSeconds: 30 });
  const blocked = { metadata: { kind: 'box-blocked' } };
  await expect(connector.connect()).rejects.toMatchObject(blocked);
  await expect(connector.connect()).rejects.toMatchObject(blocked);
  expect(await callCount()).toBe(1);

  account.generation = 1;
  expect(await connector.connect()).toMatchObject({ baseUrl: bench.cloud.addresses.gateway });
  account.generation = 0;
  await clock.advance(30_000);
  expect(await connector.connect()).toHaveProperty('routeAccountScope');
  expect((await bench.sent('EnsureTambBox'))[0]).toMatchObject({ [backendHeaders.parkMode]: 'away' });
});

test('a retry after a block asks the backend again, but a rate limit still holds', async () => {
  const { connector } = open();
  await refuse('permission_denied', { hint: 'TAMB_BOX_BLOCKED' });
  await refuse('resource_exhausted', { retryAfterSeconds: 9 });
  for (let press = 0; press < 3; press++) {
    await expect(connector.connect()).rejects.toThrow();
    connector.forgetBlock?.();
  }
  expect(await callCount()).toBe(2);
});

test.each([
  ['a rate limit without a time delays no connection', ['resource_exhausted', {}], 2, []],
  ['a rate limit delays connections for its time', ['resource_exhausted', { retryAfterSeconds: 9 }], 1, []],
  ['an old app must update', ['failed_precondition', { hint: 'TAMB_CLIENT_UPDATE_REQUIRED' }], 2, ['update']],
  ['a backend that is down is noticed', ['unavailable', {}], 2, ['down']],
] as const)('%s', async (_, refusal, calls, heardFirst) => {
  const { heard, connector } = open();
  await refuse(refusal[0], refusal[1]);
  await expect(connector.connect()).rejects.toThrow();
  expect(heard).toEqual(heardFirst);
  await connector.connect().catch(() => {});
  expect(await callCount()).toBe(calls);
  if (calls === 2) expect(heard.slice(-2)).toEqual(['no-update', 'back']);
});

const team = { teamId: 7, teamName: 'Acme', teamSlug: null };
type Details = MessageInitShape<typeof ErrorDetails_DetailsSchema>;
test.each<[string, 'TAMB_BOX_BLOCKED' | 'CLOUD_AGENT_STORAGE_DISABLED', Details, object]>([
  [
    'a block with words for the user',
    'TAMB_BOX_BLOCKED',
    { title: 'On hold', detail: 'Ask Bo.', additionalInfo: { reason: 'billing' } },
    { kind: 'box-blocked', reason: 'billing', display: { title: 'On hold', detail: 'Ask Bo.' } },
  ],
  [
    'a block with a reason alone',
    'TAMB_BOX_BLOCKED',
    { additionalInfo: { reason: 'billing' } },
    { kind: 'box-blocked', reason: 'billing', display: null },
  ],
  [
    'teams that let nothing be stored',
    'CLOUD_AGENT_STORAGE_DISABLED',
    { additionalInfo: { enforcing_teams: JSON.stringify([team]) } },
    { kind: 'no-storage', info: { enforcingTeams: [team] } },
  ],
])('the pages hear of %s', async (_, hint, details, failureMetadata) => {
  const { connector } = open();
  const refusal = backendRefusal('permission_denied', { hint });
  const detail = toBinary(ErrorDetailsSchema, create(ErrorDetailsSchema, { details }));
  const sent = { type: ErrorDetailsSchema.typeName, value: Buffer.from(detail).toString('base64') };
  const body = { code: 'permission_denied', details: [sent] };
  await bench.cloud.control.setFault({ call: 'EnsureTambBox', does: { ...refusal, body } as typeof refusal });
  const failure: unknown = await connector.connect().catch((error: unknown) => error);
  expect(toSourceFailure(failure)).toMatchObject({ failureMetadata });
});

test.each([true, false])(
  'a box is recreated with preserveData %s as asked, and never by force',
  async (preserveData) => {
    const sent: unknown[] = [];
    const { connector } = open(async (input, init) => {
      const request = new Request(input, init);
      if (request.url.endsWith('/RecreateTambBox'))
        sent.push(fromBinary(RecreateTambBoxRequestSchema, await request.bytes()));
      return new Response('', { headers: { 'content-type': 'application/proto' } });
    });
    await connector.recreate?.({ preserveData });
    expect(sent).toMatchObject([{ preserveData, force: false }]);
  },
);
