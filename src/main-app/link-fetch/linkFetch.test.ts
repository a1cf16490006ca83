import { once } from 'node:events';
import { createServer as createProxy, type IncomingMessage, type ServerResponse } from 'node:http';
import { createServer } from 'node:https';
import { type AddressInfo, connect } from 'node:net';
import { getCACertificates, setDefaultCACertificates } from 'node:tls';
import { gzipSync } from 'node:zlib';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createNetwork } from '../../foundation/network/network.ts';
import { isOwnAddress } from '../../foundation/network/publicAddresses.ts';
import { localhostCertificate, localhostKey } from '../../foundation/network/testing/localhostCertificate.ts';
import { DeadlineExceededError } from '../../foundation/timing/deadline.ts';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import { LinkPreviewTooLarge } from './boundedGet.ts';
import { type FetchOptions, followLinkPreviewRedirects } from './followRedirects.ts';
import { fetchPinnedHttps } from './pinnedRequest.ts';
import { fetchProxiedHttps } from './proxiedRequest.ts';
import { LinkPreviewRefusal } from './publicUrl.ts';

const PUBLIC = '93.184.216.34';
const SITE = 'https://backend.test';

/** A real TLS server, which every dialled address leads to. What is dialled is written down. */
async function openSite(
  answer: (response: ServerResponse, request: IncomingMessage) => unknown = (response) => response.end(),
  lookup: (host: string) => string[] | Promise<string[]> = () => [PUBLIC],
) {
  const seen = { dialled: [] as string[], requests: [] as IncomingMessage[], open: 0 };
  const server = createServer({ cert: localhostCertificate, key: localhostKey }, (request, response) => {
    seen.requests.push(request);
    answer(response, request);
  }).listen(0, '127.0.0.1');
  server.on('connection', (socket) => {
    seen.open++;
    socket.on('close', () => seen.open--);
  });
  await once(server, 'listening');
  const trusted = getCACertificates('default');
  setDefaultCACertificates([localhostCertificate]);
  onTestFinished(() => {
    setDefaultCACertificates(trusted);
    server.close().closeAllConnections();
  });

  const clock = createManualClock();
  const network = {
    clock,
    lookup: async (host: string) => (await lookup(host)).map((address) => ({ address })),
    dial(address: string) {
      seen.dialled.push(address);
      return connect((server.address() as AddressInfo).port, '127.0.0.1');
    },
  };
  const fetchResource = followLinkPreviewRedirects({
    userAgent: 'Tester',
    get: (url, options) => fetchPinnedHttps(url, options, network),
  });
  return {
    site: server,
    seen,
    clock,
    fetch: (url: string, options: Partial<FetchOptions> = {}) =>
      fetchResource(url, { maxBytes: 1000, accept: 'text/html', ...options }),
    allHungUp: () => vi.waitFor(() => expect(seen.open).toBe(0)),
  };
}

const redirect = (response: ServerResponse, location: string) =>
  response.writeHead(302, { location, 'set-cookie': 'who=you' }).end('Moved');

const forbidden = `
  https://127.0.0.1 https://2130706433 https://0x7f.1 https://0177.0.0.1 https://127.0.0.1. https://①②⑦.0.0.1 https://0
  https://%31%30.0.0.1 https://169.254.169.254 https://192.168.1.1 https://100.64.0.1 https://[::1] https://[::]
  https://[::ffff:10.0.0.1] https://[::ffff:7f00:1] https://[::127.0.0.1] https://[64:ff9b::7f00:1] https://[2002:7f00:1::]
  https://[fd00::1] https://[fe80::1] https://localhost https://LocalHost. https://a.localhost https://printer.local
  https://router http://backend.test https://backend.test:8443 https://me:secret@backend.test file:///etc/passwd
  https://backend.test/${'a'.repeat(2048)}`;

test('no spelling of a forbidden address is dialled, whether linked or redirected to', async () => {
  let target = '';
  const { fetch, seen } = await openSite((response) =>
    redirect(response, Buffer.from(target).toString('latin1')),
  );
  for (target of forbidden.trim().split(/\s+/)) {
    seen.dialled = [];
    await expect(fetch(target), target).rejects.toThrow(LinkPreviewRefusal);
    await expect(fetch(SITE), target).rejects.toThrow(LinkPreviewRefusal);
    expect(seen.dialled, target).toEqual([PUBLIC]);
  }
});

test.each([[['127.0.0.1']], [[PUBLIC, '10.0.0.1']], [['::ffff:192.168.0.1']], [['fe80::1%eth0']], [[]]])(
  'a name that resolves to %j is not dialled',
  async (addresses) => {
    const { fetch, seen } = await openSite(undefined, () => addresses);
    await expect(fetch(SITE)).rejects.toThrow(LinkPreviewRefusal);
    expect(seen.dialled).toEqual([]);
  },
);

test.each([
  [
    'that the proxy alone can look up',
    () => Promise.reject(new Error('ENOTFOUND')),
    'There',
    ['backend.test:443'],
  ],
  ['that is private', async () => [{ address: '10.0.0.1' }], 'LinkPreviewRefusal', []],
])('by the user’s proxy, a name %s gives $2', async (_, lookup, outcome, asked) => {
  const { site } = await openSite((response) => response.end('There'));
  const seen: (string | undefined)[] = [];
  const proxy = createProxy().on('connect', ({ url }, socket) => {
    seen.push(url);
    socket.write('HTTP/1.1 200 OK\r\n\r\n');
    site.emit('connection', socket);
  });
  await once(proxy.listen(0, '127.0.0.1'), 'listening');
  onTestFinished(() => void proxy.close());
  const https_proxy = `http://127.0.0.1:${(proxy.address() as AddressInfo).port}`;
  const { connect: connectOut } = createNetwork({ env: { https_proxy } });
  const options = { maxBytes: 1000, accept: 'image/*', userAgent: 'Tester' };
  const answer = fetchProxiedHttps(new URL(SITE), options, { connect: connectOut, lookup });
  expect(
    await answer.then(
      ({ body }) => String(body),
      (error: Error) => error.name,
    ),
  ).toBe(outcome);
  expect(seen).toEqual(asked);
});

test('a name that resolves to a private address the second time is refused', async () => {
  const answers = [[PUBLIC], ['127.0.0.1']];
  const { fetch, seen } = await openSite(
    (response) => redirect(response, '/again'),
    () => answers.shift() ?? [],
  );
  await expect(fetch(SITE)).rejects.toThrow('Link preview hostname resolves to a non-public address.');
  expect(seen.dialled).toEqual([PUBLIC]);
});

test('public addresses of this computer and of its IPv6 neighbours count as its own', () => {
  const common = { netmask: '', mac: '', internal: false, cidr: null, scopeid: 0 };
  const eth0 = [
    { ...common, family: 'IPv4' as const, address: '81.2.69.160' },
    { ...common, family: 'IPv6' as const, address: '2a02:8010:1:2::5' },
  ];
  const addresses = [
    '81.2.69.160',
    '::ffff:81.2.69.160',
    '2a02:8010:1:2::1',
    '81.2.69.161',
    '2a02:8010:1:3::5',
  ];
  expect(addresses.filter((address) => isOwnAddress(address, { eth0 }))).toEqual(addresses.slice(0, 3));
});

test('the certificate must fit the name', async () => {
  const { fetch, seen } = await openSite();
  for (const url of ['https://other.test', `https://${PUBLIC}`])
    await expect(fetch(url)).rejects.toMatchObject({ code: 'ERR_TLS_CERT_ALTNAME_INVALID' });
  expect(seen.requests).toEqual([]);
});

test('follows five redirects and no more, and sends nothing of the user', async () => {
  const { fetch, seen } = await openSite((response, { url = '' }) => {
    const left = Number.parseInt(url.slice(1), 10);
    return left > 0 ? redirect(response, `/${left - 1}`) : response.end('There');
  });
  const result = await fetch(`${SITE}/5?a=b#private`);
  expect([result.finalUrl, result.redirectUrls.length, String(result.body)]).toEqual([
    `${SITE}/0`,
    5,
    'There',
  ]);
  expect(seen.requests[0]?.url).toBe('/5?a=b');
  expect({ ...seen.requests.at(-1)?.headers }).toEqual({
    accept: 'text/html',
    'accept-encoding': 'identity',
    connection: 'close',
    host: 'backend.test',
    'user-agent': 'Tester',
  });
  await expect(fetch(`${SITE}/6`)).rejects.toThrow('Too many redirects');
  await expect(fetch(`${SITE}/1`, { mayFollow: () => false })).rejects.toThrow('left the hosts');
});

test('an endless answer is cut or refused, and its connection closed', async () => {
  const { fetch, allHungUp } = await openSite(function pour(response) {
    response.write(Buffer.alloc(700), (error) => error || setImmediate(pour, response));
  });
  expect((await fetch(SITE, { truncateAtByteLimit: true })).body).toHaveLength(1000);
  await expect(fetch(SITE)).rejects.toThrow(LinkPreviewTooLarge);
  await allHungUp();
});

test('a huge answer is refused as soon as its headers arrive, and a compressed one is never unpacked', async () => {
  const bomb = gzipSync(Buffer.alloc(900_000));
  const { fetch } = await openSite((response, { url }) =>
    url === '/huge'
      ? response.writeHead(200, { 'content-length': 1e9 }).flushHeaders()
      : response.writeHead(200, { 'content-encoding': 'gzip' }).end(bomb),
  );
  await expect(fetch(`${SITE}/huge`)).rejects.toThrow(LinkPreviewTooLarge);
  expect((await fetch(SITE, { maxBytes: bomb.length })).body).toEqual(bomb);
  await expect(fetch(SITE, { maxBytes: bomb.length - 1 })).rejects.toThrow(LinkPreviewTooLarge);
});

test.each([
  ['no head', () => {}],
  ['a body that never ends', (response: ServerResponse) => response.write('<')],
])('a server that sends %s is hung up on', async (_, answer) => {
  const { fetch, seen, clock, allHungUp } = await openSite(answer);
  const failure = fetch(SITE).catch((error: unknown) => error);
  await vi.waitFor(() => expect(seen.requests).toHaveLength(1));
  await clock.advance(8000);
  expect(await failure).toBeInstanceOf(DeadlineExceededError);
  await allHungUp();
});

test('a resolver that never answers, or a body that breaks off, fails the fetch', async () => {
  const silent = await openSite(undefined, () => new Promise(() => {}));
  const failure = silent.fetch(SITE).catch((error: unknown) => error);
  await silent.clock.advance(3000);
  expect(await failure).toBeInstanceOf(DeadlineExceededError);
  const broken = await openSite((response) => response.write('<', () => response.destroy()));
  await expect(broken.fetch(SITE)).rejects.toMatchObject({ code: 'ECONNRESET' });
});
