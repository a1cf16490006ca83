import { once } from 'node:events';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, request, type RequestListener, type Server } from 'node:http';
import { createServer as createTlsServer } from 'node:https';
import { type AddressInfo, getDefaultAutoSelectFamilyAttemptTimeout } from 'node:net';
import { type NetworkInterfaceInfo, tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { getCACertificates, setDefaultCACertificates } from 'node:tls';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createManualClock } from '../timing/testing/manualClock.ts';
import { setAttemptTimeout } from './attemptTime.ts';
import { endLostConnections, watchConnections } from './lostConnections.ts';
import { createNetwork } from './network.ts';
import { createProxyChoice } from './proxyChoice.ts';
import { proxyModeFromEnv } from './proxyMode.ts';
import { parsePacResult } from './proxySettings.ts';
import { createRoutedFetch } from './routedFetch.ts';
import { createSystemCertificateMerge, readSystemCertificates } from './systemCertificates.ts';
import { createSystemProxy } from './systemProxy.ts';
import { localhostCertificate, localhostKey } from './testing/localhostCertificate.ts';

const proxied = (address: string, bypass?: string) => ({
  HTTP_PROXY: address,
  HTTPS_PROXY: address,
  ...(bypass && { NO_PROXY: bypass }),
});

test.each([
  [
    { TAMB_SYSTEM_PROXY: '0', TAMB_HTTPS_PROXY: 'http://p:1' },
    { mode: 'off', source: 'env' },
  ],
  [{ TAMB_SYSTEM_PROXY: 'yes' }, { mode: 'on', source: 'file', ignored: ['TAMB_SYSTEM_PROXY'] }],
  [
    { TAMB_NO_PROXY: 'x', NODE_USE_ENV_PROXY: '1' },
    { mode: 'inherited', source: 'env', ignored: ['TAMB_NO_PROXY'] },
  ],
  [
    { TAMB_HTTPS_PROXY: 'http://p:1', TAMB_NO_PROXY: 'x' },
    { mode: 'on', source: 'env', explicit: proxied('http://p:1', 'x') },
  ],
  [
    { TAMB_HTTPS_PROXY: 'socks5://p:1', TAMB_NO_PROXY: 'x' },
    { mode: 'on', source: 'file', ignored: ['TAMB_HTTPS_PROXY', 'TAMB_NO_PROXY'] },
  ],
])('the proxy mode with %o', (env, decision) =>
  expect(proxyModeFromEnv({ env, file: true })).toEqual(decision),
);

test.each([
  ['SOCKS5 s:1; proxy p:8080', proxied('http://p:8080'), true],
  ['PROXY :99; HTTPS p:443; DIRECT', proxied('https://p:443'), false],
  ['PROXY; DIRECT; PROXY p:1', null, false],
  ['', null, false],
])('reads the proxy in the system’s answer "%s"', (text, env, sawSocks) =>
  expect(parsePacResult(text)).toEqual({ env, sawSocks }),
);

const proxyOf = async (env: Record<string, string>, url: string) =>
  (await createProxyChoice(proxyModeFromEnv({ env }), env, createSystemProxy(env))(new URL(url)))?.href;

test.each([
  [{ HTTPS_PROXY: 'p:1' }, 'https://a.test', 'http://p:1/'],
  [{ HTTPS_PROXY: 'p:1' }, 'http://a.test', undefined],
  [{ HTTPS_PROXY: 'p:1', TAMB_SYSTEM_PROXY: '0' }, 'https://a.test', undefined],
  [{ https_proxy: 'https://u:a%3Bb@p', TAMB_SYSTEM_PROXY: '1' }, 'https://a.test', 'https://u:a%3Bb@p/'],
  [{ HTTPS_PROXY: 'p:1', TAMB_HTTPS_PROXY: 'http://q:2' }, 'https://a.test', 'http://q:2/'],
  [{ HTTPS_PROXY: 'p:1', no_proxy: 'x, .A.test' }, 'https://b.a.test', undefined],
  [{ HTTPS_PROXY: 'p:1', no_proxy: 'a.test,ba.test:8443' }, 'https://ba.test', 'http://p:1/'],
  [{ TAMB_HTTPS_PROXY: 'http://q:2', TAMB_NO_PROXY: '::/x,10.0.0.0/8' }, 'https://10.1.2.3', undefined],
])('with %o, the proxy for %s is %s', async (env, url, proxy) => expect(await proxyOf(env, url)).toBe(proxy));

test('without environment variables, the proxy comes from the desktop’s settings, even after they change', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'programs-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const choose = (mode: string) => {
    const settings = [" ignore-hosts ['localhost', '*.inside.test']", ` mode '${mode}'`, ".http host ''"]
      .concat(".https host 'p'", '.https port 3128')
      .map((line) => `echo "org.gnome.system.proxy${line}"`);
    writeFileSync(join(folder, 'gsettings'), ['#!/bin/sh', ...settings].join('\n'), { mode: 0o755 });
  };
  const clock = createManualClock();
  const proxyFor = createSystemProxy({ PATH: folder }, clock);
  choose('manual');
  expect(await proxyFor('https://a.test')).toBe('PROXY p:3128');
  expect(await proxyFor('https://a.inside.test')).toBe('DIRECT');
  choose('none');
  await clock.advance(10_000);
  expect(await proxyFor('https://a.test')).toBe('DIRECT');
});

const linkWith = (...addresses: string[]) =>
  addresses.map((address) => ({ address, mac: '52:54:00:12:34:56' }) as NetworkInterfaceInfo);

test('connection attempts get more time on a computer without a public IPv6 address', () => {
  onTestFinished(() => setAttemptTimeout());
  const timeWith = (...addresses: string[]) => {
    setAttemptTimeout({ eth0: linkWith(...addresses) });
    return getDefaultAutoSelectFamilyAttemptTimeout();
  };
  expect(timeWith('10.0.0.2', '2a02:8071::5')).toBeLessThanOrEqual(500);
  expect(timeWith('10.0.0.2', 'fe80::1', 'fd00::2')).toBeGreaterThan(2000);
});

async function listen(server: Server): Promise<number> {
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  onTestFinished(() => {
    server.closeAllConnections();
    server.close();
  });
  return (server.address() as AddressInfo).port;
}
const serve = (answer: RequestListener) => listen(createServer(answer));

test.each([
  ['{"systemProxy":true}', 1],
  ['{"systemProxy":"no"}', 0],
  ['{', 0],
])('the user’s own file turns the system’s proxy on only if it says true: %s', async (written, times) => {
  const home = mkdtempSync(join(tmpdir(), 'home-'));
  onTestFinished(() => rmSync(home, { recursive: true }));
  mkdirSync(join(home, '.config/orvo-bot'), { recursive: true });
  writeFileSync(join(home, '.config/orvo-bot/network.json'), written);
  const proxyFor = vi.fn(async () => 'PROXY 127.0.0.1:1');
  const asked = async (env: Record<string, string>) => {
    await createNetwork({ env, proxyFor })
      .fetch('http://backend.invalid')
      .catch(() => {});
    return proxyFor.mock.calls.length;
  };
  expect(await asked({ HOME: home, TAMB_SYSTEM_PROXY: '0' })).toBe(0);
  expect(await asked({ HOME: home })).toBe(times);
});

test('requests take the proxy that the system names, except those to this computer', async () => {
  const port = await serve((request, response) => response.end(`by proxy: ${request.url}`));
  const own = await serve((_, response) => response.end('direct'));
  const proxyFor = vi.fn(async () => `PROXY 127.0.0.1:${port}`);
  const hostFetch = createNetwork({ env: { TAMB_SYSTEM_PROXY: '1' }, proxyFor }).fetch;
  expect(await (await hostFetch('http://backend.test/a?b')).text()).toBe('by proxy: http://backend.test/a?b');
  expect(await (await hostFetch(`http://127.0.0.1:${own}/`)).text()).toBe('direct');
  expect(proxyFor.mock.calls).toEqual([['http://backend.test']]);
});

test('a GET is retried if its kept connection has closed, and a POST is sent only once', async () => {
  const cutOff: (string | undefined)[] = [];
  const used = new WeakSet<object>();
  const port = await serve(({ method, socket }, response) => {
    if (!used.has(socket)) return void response.end('answer', () => used.add(socket));
    cutOff.push(method);
    socket.resetAndDestroy();
  });
  const { fetch: hostFetch } = createNetwork({ env: {} });
  const send = async (method: string) => {
    const text = await (await hostFetch(`http://127.0.0.1:${port}/`, { method })).text();
    // Its connection is free for the next request only a moment later.
    await sleep(20);
    return text;
  };
  expect([await send('GET'), await send('GET')]).toEqual(['answer', 'answer']);
  await expect(send('POST')).rejects.toThrow('fetch failed');
  expect(cutOff).toEqual(['GET', 'POST']);
});

test('a waiting request fails at once when a network change has cut its connection', async () => {
  watchConnections();
  const asked = vi.fn();
  const port = await serve(asked);
  const ask = (localAddress: string) =>
    new Promise<unknown>((resolve) =>
      request({ host: '127.0.0.1', port, localAddress }).on('error', resolve).end(),
    );
  const [own, other] = [ask('127.0.0.1'), ask('127.0.0.2')];
  await vi.waitFor(() => expect(asked).toHaveBeenCalledTimes(2));
  const isOpen = (answer: Promise<unknown>) => Promise.race([answer, sleep(50, 'still open')]);
  const home = linkWith('127.0.0.1', '127.0.0.2');

  await endLostConnections({ interfaces: { home } });
  expect([await isOpen(own), await isOpen(other)]).toEqual(['still open', 'still open']);
  // The laptop was put into its dock, whose cable now leads there. Answers still come by the Wi-Fi.
  await endLostConnections({
    interfaces: { cable: linkWith('127.0.0.1'), home: linkWith('127.0.0.2') },
  });
  expect(await isOpen(other)).toBe('still open');
  const vpn = linkWith('127.0.0.1').map((own) => ({ ...own, mac: '00:00:00:00:00:00' }));
  await endLostConnections({ interfaces: { vpn, home: linkWith('127.0.0.2') } });
  expect([await isOpen(own), await other]).toEqual([
    'still open',
    expect.objectContaining({ code: 'ECONNRESET' }),
  ]);
  // The cable was pulled out, and the Wi-Fi leads there too.
  await endLostConnections({ interfaces: {}, mayComeBack: true });
  expect(await own).toMatchObject({ code: 'ECONNRESET' });
});

test('a redirect can’t lead out of a deployment', async () => {
  const reached = vi.fn();
  const outside = await serve((_, response) => response.end(reached()));
  const inside = await serve((_, response) =>
    response.writeHead(307, { location: `http://localhost:${outside}/` }).end(),
  );
  const hostFetch = createNetwork({ env: {}, refuses: (url) => new URL(url).hostname === 'localhost' }).fetch;
  await expect(hostFetch(`http://127.0.0.1:${inside}/`)).rejects.toThrow('fetch failed');
  expect(reached).not.toHaveBeenCalled();
});

async function serveUntrusted() {
  const bodies: string[] = [];
  const server = createTlsServer({ cert: localhostCertificate, key: localhostKey }, (request, response) => {
    request.on('data', (body: Buffer) => bodies.push(body.toString()));
    request.on('end', () => response.end('trusted'));
  });
  const url = `https://localhost:${await listen(server)}/`;
  const known = getCACertificates('default');
  onTestFinished(() => setDefaultCACertificates(known));
  return { url, bodies };
}

test('requests to a server that only the system trusts are sent again, if they can be', async () => {
  const { url, bodies } = await serveUntrusted();
  const found = Promise.withResolvers<string[]>();
  const readCertificates = vi.fn(() => found.promise);
  // The certificates are needed even though the start isn't over yet.
  const merge = createSystemCertificateMerge({ readCertificates, notBefore: new Promise(() => {}) });
  let failures = 0;
  const recover: typeof merge.recover = (action, options) =>
    merge.recover(async () => {
      try {
        return await action();
      } catch (failure) {
        if (++failures === 3) found.resolve([localhostCertificate]);
        throw failure;
      }
    }, options);
  const hostFetch = createRoutedFetch({ send: fetch, routing: null, certificates: { recover } });
  const post = (body: BodyInit) => hostFetch(url, { method: 'POST', body, duplex: 'half' } as RequestInit);

  const answers = await Promise.allSettled([post('one'), post('two'), post(new Blob(['three']).stream())]);
  expect(answers.map(({ status }) => status)).toEqual(['fulfilled', 'fulfilled', 'rejected']);
  expect(await (await post(new Blob(['four']).stream())).text()).toBe('trusted');
  expect(bodies.sort()).toEqual(['four', 'one', 'two']);
  expect(readCertificates).toHaveBeenCalledOnce();
});

test('a request isn’t retried if no new certificate authority was found', async () => {
  const { url } = await serveUntrusted();
  const reportFailure = vi.fn();
  const readCertificates = async () => {
    throw new Error('no store');
  };
  const markTimeline = vi.fn();
  const certificates = createSystemCertificateMerge({ readCertificates, reportFailure, markTimeline });
  const action = vi.fn(() => fetch(url));
  for (let time = 0; time < 2; time++) await expect(certificates.recover(action)).rejects.toThrow();
  expect(action).toHaveBeenCalledTimes(2);
  expect(reportFailure).toHaveBeenCalledOnce();
  expect(markTimeline.mock.calls).toEqual([['certificates_started'], ['certificates_ended']]);
});

test('the system’s own authorities are read in a thread of their own', async () => {
  expect(await readSystemCertificates(Promise.resolve())).toEqual(getCACertificates('system'));
});
