import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import { HOUR_MS } from '../../../foundation/timing/durations.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { EnsureTambBoxResponseSchema } from '../../../proto/duzaziru/v1/box_pb.js';
import { parseBoxGatewayDescriptor } from '../../../contracts/host/gatewayDescriptor.ts';
import { descriptorOfBox } from './descriptorOfBox.ts';
import { withGatewayBearer } from './gatewayBearer.ts';

const gatewayUrl = 'https://box.example';
const desktops = { vncUrl: 'https://one.example', forkVncBaseUrl: 'https://two.example' };
const proxy = { primaryUrl: desktops.vncUrl, forkBaseUrl: desktops.forkVncBaseUrl };

test.each<[string, MessageInitShape<typeof EnsureTambBoxResponseSchema>, object]>([
  [
    'a token for each port',
    { ...desktops, gatewayToken: 't', gatewayPortToken: 'p', egressTunnelPortToken: 'e' },
    {
      token: 't',
      headers: { 'x-tamb-port-token': 'p' },
      egressTunnelHeaders: { 'x-tamb-port-token': 'e' },
      vncProxy: { ...proxy, networkToken: '', forkPortToken: '' },
    },
  ],
  [
    'port tokens, and one desktop without an address',
    { gatewayPortToken: 'p', vncUrl: desktops.vncUrl, egressTunnelOwnership: false },
    { headers: { 'x-tamb-port-token': 'p' }, egressTunnelOwnership: false },
  ],
  [
    'one token for the network',
    { ...desktops, networkToken: 'n', gatewayPortToken: 'p' },
    { headers: { 'x-tamb-network-token': 'n' }, vncProxy: { ...proxy, networkToken: 'n' } },
  ],
])('describes the connection to a box with %s', (_, reply, descriptor) => {
  const box = create(EnsureTambBoxResponseSchema, { gatewayUrl, ...reply });
  expect(descriptorOfBox({ box })).toEqual({ baseUrl: gatewayUrl, ...descriptor });
});

test('a box without a gateway is an error, and a stored route keeps only its address and headers', () => {
  const box = create(EnsureTambBoxResponseSchema, {});
  expect(() => descriptorOfBox({ box })).toThrow('Broker did not expose the in-box Tamb gateway');
  const stored = { baseUrl: gatewayUrl, headers: { a: 'b' } };
  expect(parseBoxGatewayDescriptor({ ...stored, bearer: 'x', egressTunnelOwnership: true })).toEqual(stored);
  expect(parseBoxGatewayDescriptor({ ...stored, headers: { a: 1 } })).toBeNull();
});

test.each([
  ['well before it ends', 600, 540],
  ['soon, but not at once', 30, 10],
  ['while it still holds', 5, 4.999],
])('a bearer is renewed %s, even if the clock is wrong', async (_, endsInS, dueInS) => {
  const clock = createManualClock({ now: 1_700_000_000_000 + HOUR_MS });
  const clockLead = { localTimeOf: (ms: number) => ms + HOUR_MS };
  const claims = { exp: 1_700_000_000 + endsInS };
  const token = `e30.${Buffer.from(JSON.stringify(claims)).toString('base64url')}.x`;
  const connector = withGatewayBearer(
    { connect: async () => ({ baseUrl: gatewayUrl }) },
    { source: async () => token, clock, clockLead },
  );
  expect(await connector.connect()).toEqual({
    baseUrl: gatewayUrl,
    bearer: token,
    authorizationRefreshAtMs: clock.now() + dueInS * 1000,
  });
});
