import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { gzipSync } from 'node:zlib';
import { createClient, createRouterTransport } from '@connectrpc/connect';
import { expect, onTestFinished, test, vi } from 'vitest';
import { realClock } from '../../../foundation/clock.ts';
import { englishTexts } from '../../../foundation/messages/testing/englishTexts.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { followLinkPreviewRedirects } from '../../link-fetch/followRedirects.ts';
import { AccountChangedFailure } from '../../accounts/backend/accountClients.ts';
import { acceptAuthorizationUrl } from './authorizationUrl.ts';
import { ConnectorsService } from '../backendMcpExec.ts';
import { createConnectorAuthService } from './connectorAuthService.ts';
import { signInFailureClassOf } from './failureClass.ts';
import { createProtectedResourceReader } from './protectedResource.ts';
import { createSignInCalls } from './signInCalls.ts';
import { buildMcpStatusRequest } from './signInProbe.ts';

const fetchPublic = () => Promise.reject(new Error('Nobody led there'));

test.each([
  ['https://id.example/authorize?state=1', 'https://mcp.example/', true],
  ['http://127.0.0.1:4000/authorize', 'http://localhost:4000/mcp', true],
  ['http://127.0.0.1:4000/authorize', 'https://mcp.example/', false],
  ['http://id.example/authorize', 'https://mcp.example/', false],
  ['javascript:alert(1)', 'https://mcp.example/', false],
  ['orvobot://app/v1/open', 'https://mcp.example/', false],
])('%s for %s may be opened: %s', async (url, server, isAccepted) => {
  expect(await acceptAuthorizationUrl(` ${url}`, server)).toBe(isAccepted ? new URL(url).href : null);
});

test.each([
  ['', 'no_detail'],
  ['HTTP 401: Unauthorised', 'unauthorized'],
  ['upstream said status code: 503', 'http_5xx'],
  ['status (418)', 'http_4xx'],
  ['HTTP 302', 'other'],
  ['Connect ETIMEDOUT after HTTP 502', 'timeout'],
  ['a TLSA record', 'other'],
])('the failure "%s" is classed as %s', (text, name) => {
  expect(signInFailureClassOf(text)).toBe(name);
});

test('when the backend answers about several servers, the one that was asked for counts', async () => {
  const statuses = [1, 2].map((id) => ({
    id,
    serverIdentifier: `s${id}`,
    authUrl: `https://${id}.example/`,
  }));
  const transport = createRouterTransport(({ service }) =>
    service(ConnectorsService, { checkHttpMcpStatus: () => ({ statuses }) }),
  );
  const createService = (service: typeof ConnectorsService) => createClient(service, transport);
  const calls = createSignInCalls({ access: {} as never, createService: createService as never });
  for (const target of [
    { kind: 'row', serverId: 2 },
    { kind: 'identifier', serverIdentifier: 's2' },
  ] as const)
    expect(await calls.probe(target, { oauthRedirectUri: '' })).toMatchObject({
      authUrl: 'https://2.example/',
    });
});

test('a server’s own description is read once, and again after a failure', async () => {
  const clock = createManualClock();
  const asked: string[] = [];
  const answers: Response[] = [
    new Response('no', { status: 503 }),
    Response.json({
      mivren_loopback_ipv4: true,
      mivren_omit_consent_prompt: 'true',
      mivren_authorization_params: { a: 1 },
    }),
    Response.json([]),
  ];
  const read = createProtectedResourceReader({
    clock,
    async fetch(url) {
      asked.push(url as string);
      return answers.shift()!;
    },
    fetchPublic,
  });
  expect(await read('https://mcp.example/mcp/')).toBeUndefined();
  for (const url of ['https://mcp.example/mcp/', 'https://mcp.example/mcp?team=1'])
    expect(await read(url)).toEqual({ loopbackIpv4: true });
  expect(asked).toEqual(Array(2).fill('https://mcp.example/.well-known/oauth-protected-resource/mcp'));
  await clock.advance(60 * 60_000);
  expect(await read('https://mcp.example/mcp')).toEqual({});
  expect(await read('file:///etc/passwd')).toBeUndefined();
});

test('a server’s description can’t redirect to the local network or exhaust memory', async () => {
  const asked: (string | undefined)[] = [];
  const server = createServer(({ url }, response) => {
    asked.push(url);
    const [, , , name] = url!.split('/');
    if (name === 'packed')
      return response
        .writeHead(200, { 'content-encoding': 'gzip' })
        .end(gzipSync(`{"mivren_loopback_ipv4":true,"x":"${' '.repeat(70_000)}"}`));
    if (name === 'plain') return response.end('{"mivren_loopback_ipv4":true}');
    response.writeHead(302, { location: name === 'near' ? '/admin/reboot' : 'https://elsewhere.example/' });
    response.end();
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  onTestFinished(() => void server.close());
  const get = vi.fn(async () => ({ statusCode: 200, headers: {}, body: Buffer.from('{}') }));
  const read = createProtectedResourceReader({
    clock: realClock,
    fetch,
    fetchPublic: followLinkPreviewRedirects({ userAgent: 'Tester', get }),
  });
  const { port } = server.address() as AddressInfo;
  const names = ['plain', 'near', 'far', 'packed'];
  expect(await Promise.all(names.map((name) => read(`http://127.0.0.1:${port}/${name}`)))).toEqual([
    { loopbackIpv4: true },
    undefined,
    {},
    undefined,
  ]);
  expect(new Set(asked)).toEqual(
    new Set(names.map((name) => `/.well-known/oauth-protected-resource/${name}`)),
  );
  expect(asked).toHaveLength(names.length);
  expect(get).toHaveBeenCalledOnce();
});

test('a probe shares the connector with a Bot only when it is asked to', () => {
  const oauthRedirectUri = 'http://127.0.0.1/done';
  const plain = buildMcpStatusRequest(
    { kind: 'row', serverId: 7, orvoBotAgentId: 'owner' },
    { oauthRedirectUri, accountKey: ' ', dataCenter: '' },
  );
  expect(plain).toMatchObject({ serverIds: [7], serverIdentifiers: [], accountKey: 'default' });
  expect([plain.shareWithBotAgentId, plain.dataCenter]).toEqual([undefined, undefined]);

  const shareWithBot = { agentId: 'guest', pluginId: '9007199254740993', acknowledgedWarningVersion: 2 };
  expect(
    buildMcpStatusRequest(
      { kind: 'identifier', serverIdentifier: 'mail', orvoBotAgentId: 'owner' },
      { oauthRedirectUri, accountKey: ' Work', shareWithBot },
    ),
  ).toMatchObject({
    serverIds: [],
    accountKey: 'work',
    orvoBotAgentId: 'owner',
    shareWithBotAgentId: 'guest',
    shareWithBotPluginId: 9007199254740993n,
  });
});

test('a sign-in from a card whose connector is gone gets an answer, and is reported', async () => {
  const report = vi.fn();
  const service = createConnectorAuthService({
    registry: { resolveDisplayServer: async () => null },
    calls: {},
    clock: createManualClock(),
    report,
  } as never);
  const asked = { serverId: '7', cardId: 'entry', cardAgentId: 'bot-1', entryPoint: 'chat_card' } as const;
  expect(await service.authenticate(asked)).toEqual({ status: 'not-configured', serverName: '7' });
  expect(report).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({
      outcome: 'failed',
      reason: 'not_configured',
      cardSource: 'account',
      agentId: 'bot-1',
    }),
  );
});

test('a sign-in that was being prepared ends with its account', async () => {
  const registerPendingAuthFromUrl = vi.fn(() => 'listening');
  const service = createConnectorAuthService({
    registry: { resolveDisplayServer: async () => ({ id: '7', config: { url: 'https://mcp.example/' } }) },
    loopback: {
      reserve: async () => ({ redirectUriOn: String, dispose() {} }),
      registerPendingAuthFromUrl,
      drop() {},
    },
    fetchProtectedResourceMetadata: async () => undefined,
    calls: {
      async probe() {
        service.dispose();
        return { authUrl: 'https://id.example/authorize?state=1' };
      },
    },
    gates: { longSignInWait: () => true },
    clock: createManualClock(),
    report() {},
  } as never);
  await expect(service.authenticate({ serverId: '7' } as never)).rejects.toThrow(AccountChangedFailure);
  expect(registerPendingAuthFromUrl).not.toHaveBeenCalled();
});

test('of two sign-ins whose addresses hold no state, giving one up ends only that one', async () => {
  const service = createConnectorAuthService({
    registry: {
      resolveDisplayServer: async (id: string) => ({ id, name: id, config: { url: 'https://mcp.example/' } }),
    },
    loopback: {
      reserve: async () => ({ redirectUriOn: String, dispose() {} }),
      registerPendingAuthFromUrl: () => 'ignored',
      drop() {},
    },
    fetchProtectedResourceMetadata: async () => undefined,
    calls: { probe: async ({ serverId }: { serverId: number }) => ({ authUrl: pageOf(serverId) }) },
    gates: { longSignInWait: () => false, newAccountSignInNotReauth: () => false },
    onSettled() {},
    texts: englishTexts,
    clock: createManualClock(),
    report() {},
  } as never);
  const pageOf = (serverId: number) => `https://id.example/${serverId}`;
  for (const serverId of ['7', '8']) await service.authenticate({ serverId });
  service.cancel(pageOf(8));
  expect([7, 8].map((id) => service.isPending(pageOf(id)))).toEqual([true, false]);
});
