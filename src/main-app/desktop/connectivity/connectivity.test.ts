import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { gatewayPaths } from '../../../contracts/coordinator/gatewayWire.ts';
import type { NetworkDiagnostics } from '../../../contracts/host/networkDiagnostics.ts';
import { realClock } from '../../../foundation/clock.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { createNetwork } from '../../../foundation/network/network.ts';
import { type LocalCloud, startLocalCloud } from '../../../local-cloud/startLocalCloud.ts';
import { openTestApp } from '../../../local-cloud/testing/testApp.ts';
import { descriptorOfBox } from '../../box/connection/descriptorOfBox.ts';
import { createNetworkDiagnostics, type NetworkDiagnosticsDeps } from './networkDiagnostics.ts';
import { awaitFirstEventFrame, readPeerIssuer, remoteDesktopSocketUrl } from './probes.ts';

let cloud: LocalCloud;
let deps: NetworkDiagnosticsDeps;
const progress: NetworkDiagnostics[] = [];
beforeAll(async () => {
  cloud = await startLocalCloud();
  const app = await openTestApp(cloud);
  deps = {
    ...createNetwork({ env: {} }),
    backendUrl: () => cloud.addresses.backend,
    findBox: async () => descriptorOfBox({ box: await app.ensureBox() }),
    onProgress: (found) => progress.push(found),
    clock: realClock,
  };
});
afterAll(() => cloud.stop());
afterEach(() => cloud.control.clearFaults());

const diagnose = async (changes: Partial<NetworkDiagnosticsDeps> = {}) => {
  const { steps } = await createNetworkDiagnostics({ ...deps, ...changes })();
  return steps.map(({ outcome, problem }) => (problem ? `${outcome}: ${problem}` : outcome));
};

test('each part of the connection is tested, and reported as it goes', async () => {
  expect(await diagnose()).toEqual(['reached', 'reached', 'reached', 'reached']);
  expect(progress.map(({ steps }) => steps.length)).toEqual([1, 2, 3, 4]);
});

test('the part that fails is named, and the parts after it are skipped', async () => {
  const nowhere = 'http://127.0.0.1:2';
  const box = await deps.findBox();
  expect(await diagnose({ findBox: async () => ({ ...box, baseUrl: nowhere }) })).toEqual([
    'reached',
    'failed: refused',
    'skipped: refused',
    'skipped: refused',
  ]);
  expect(
    await diagnose({ backendUrl: () => nowhere, findBox: () => Promise.reject(new Error('nobody')) }),
  ).toEqual(['failed: refused', ...Array(3).fill('skipped: no_address')]);

  const page = { kind: 'answer', status: 200, headers: { 'content-type': 'text/html' } } as const;
  await cloud.control.setFault({ call: 'GetMe', does: page });
  await cloud.control.setFault({ call: gatewayPaths.events, does: { kind: 'answer', status: 200 } });
  const vncProxy = { ...box.vncProxy!, primaryUrl: `${nowhere}/vnc.html` };
  expect(await diagnose({ findBox: async () => ({ ...box, vncProxy }) })).toEqual([
    'failed: foreign_response',
    'reached',
    'failed: stream_stalled',
    'failed: upgrade_failed',
  ]);
});

test('an event stream that opens but stays silent is reported as silent, not as unreachable', async () => {
  const clock = createManualClock();
  const told = progress.length;
  const found = diagnose({
    fetch: async (input, init) =>
      new Request(input).url.endsWith(gatewayPaths.events)
        ? new Response(new ReadableStream<Uint8Array>())
        : deps.fetch(input, init),
    clock,
  });
  await expect.poll(() => progress.length - told).toBe(2);
  await clock.advance(10_000);
  expect((await found)[2]).toBe('failed: stream_silent');
});

test.each([
  [
    'https://box.example/a/vnc.html?port_token=p&path=%2Fws%3Fport_token%3Down&network_token=n',
    'wss://box.example/ws?port_token=own&network_token=n',
  ],
  ['http://box.example:81/vnc.html?port_token=p', 'ws://box.example:81/websockify?port_token=p'],
  [
    'https://box.example/vnc.html?path=%2F%2Felsewhere.example%2Fws',
    'wss://box.example/elsewhere.example/ws',
  ],
])('the remote desktop page %s uses the socket %s', (page, socket) => {
  expect(remoteDesktopSocketUrl(page)).toBe(socket);
});

test.each([
  ['a frame in pieces', [': still', ' here\n', '\n'], null],
  ['a first byte, then silence', [':'], 'event-stream-stalled-after-open'],
  ['an end after the first byte', [':', null], 'event-stream-closed-after-open'],
  ['an end before any byte', ['', null], 'Event stream returned no frame'],
])('checks an event stream with %s', async (_, chunks, failure) => {
  const stream = new ReadableStream<Uint8Array>({
    start(controller) {
      for (const chunk of chunks)
        if (chunk === null) controller.close();
        else controller.enqueue(new TextEncoder().encode(chunk));
    },
  });
  const { signal } = new AbortController();
  // Only real silence should reach this limit, however busy the machine is.
  const stallMs = chunks.length === 1 ? 20 : 60_000;
  const waiting = awaitFirstEventFrame(stream.getReader(), { signal, stallMs, clock: realClock });
  await (failure ? expect(waiting).rejects.toThrow(failure) : waiting);
});

test('a certificate’s issuer is named by what is known of it', () => {
  const socketOf = (issuer: object) =>
    ({ getPeerCertificate: () => ({ issuer }), authorizationError: 'SELF_SIGNED_CERT_IN_CHAIN' }) as never;
  expect(readPeerIssuer(socketOf({ O: 'Kessler\n& Daughters', CN: 'Proxy' }))).toEqual({
    issuer: 'Kessler & Daughters / Proxy',
    authorizationError: 'SELF_SIGNED_CERT_IN_CHAIN',
  });
  expect(readPeerIssuer(socketOf({ CN: 'Proxy' })).issuer).toBe('Proxy');
  expect(readPeerIssuer({}).authorizationError).toBe('peer-certificate-unavailable');
});
