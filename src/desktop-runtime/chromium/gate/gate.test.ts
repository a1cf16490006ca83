import { once } from 'node:events';
import { BoundSocket, connect, createServer, type AddressInfo } from 'node:net';
import { PassThrough } from 'node:stream';
import { expect, onTestFinished, test } from 'vitest';
import { createNetwork } from '../../../foundation/network/network.ts';
import { startGateServer } from './gateServer.ts';
import { createLeases } from './leases.ts';

async function openGate() {
  const echo = createServer((socket) => socket.on('error', () => {}).pipe(socket));
  await once(echo.listen(0, '127.0.0.1'), 'listening');
  const site = new URL(`https://127.0.0.1:${(echo.address() as AddressInfo).port}`);
  const place = new BoundSocket({ host: '127.0.0.1', port: 0 });
  const { port } = place.address();
  const leases = createLeases();
  const gate = startGateServer(place, leases, createNetwork({ env: {} }).connect, () => false);
  onTestFinished(() => {
    gate.close();
    echo.close();
  });
  /** Null when the gate refuses. */
  const tunnel = async () => {
    const socket = connect(port, '127.0.0.1');
    socket.write(`CONNECT ${site.host} HTTP/1.1\r\nhost: ${site.host}\r\n\r\n`);
    const [answer] = await Promise.race([once(socket, 'data'), once(socket, 'close')]);
    return String(answer).includes(' 200 ') ? socket : null;
  };
  return { site, leases, tunnel };
}

test('a host is reachable while anyone holds a lease, and ending the last one closes its tunnels', async () => {
  const { site, leases, tunnel } = await openGate();
  expect(await tunnel()).toBeNull();
  const lease = { mustBePublic: false };
  const [endFirst, endSecond] = [leases.take(site, lease), leases.take(site, lease)];
  const socket = (await tunnel())!;
  endFirst();
  endFirst();
  socket.write('still there');
  expect(String(await once(socket, 'data'))).toBe('still there');
  endSecond();
  await once(socket, 'close');
  expect(await tunnel()).toBeNull();
});

test('a lease for a public host can’t lead to this computer', async () => {
  const { site, leases, tunnel } = await openGate();
  leases.take(site, { mustBePublic: true });
  expect(await tunnel()).toBeNull();
});

test('a lease for all public hosts doesn’t open a tunnel to this computer, or keep one open', async () => {
  const { site, leases, tunnel } = await openGate();
  const endOwn = leases.take(site, { mustBePublic: false });
  const endAny = leases.takeAnyPublic();
  const socket = (await tunnel())!;
  endOwn();
  await once(socket, 'close');
  expect(await tunnel()).toBeNull();

  const toAnybody = new PassThrough();
  expect(leases.admit(new URL('https://anybody.example'), toAnybody)).toEqual({ mustBePublic: true });
  endAny();
  expect(toAnybody.destroyed).toBe(true);
});

test('a wildcard lease covers only the hosts below its domain, not the domain itself', () => {
  const leases = createLeases();
  leases.take(new URL('https://*.maps.example'), { mustBePublic: true });
  const isOpen = (url: string) => leases.admit(new URL(url), new PassThrough()) !== null;
  expect(
    [
      'https://a.maps.example',
      'https://a.b.maps.example',
      'https://maps.example',
      'https://a.maps.example:81',
      'https://other.example',
    ].map(isOpen),
  ).toEqual([true, true, false, false, false]);
});
