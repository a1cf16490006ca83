import { execFile } from 'node:child_process';
import { subscribe, unsubscribe } from 'node:diagnostics_channel';
import { once } from 'node:events';
import { type IncomingMessage, request, type ServerResponse } from 'node:http';
import { promisify } from 'node:util';
import { create } from '@bufbuild/protobuf';
import { Code, ConnectError } from '@connectrpc/connect';
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { englishTexts } from '../../../../foundation/messages/testing/englishTexts.ts';
import { findFreePorts } from '../../../../foundation/network/testing/freePorts.ts';
import { loopbackAddresses } from '../../../../foundation/network/testing/loopbackAddresses.ts';
import { createManualClock, type ManualClock } from '../../../../foundation/timing/testing/manualClock.ts';
import { ErrorDetailsSchema } from '../../../../proto/duzaziru/v1/shared_pb.js';
import { createTambMcpOAuthLoopback, type OAuthLoopback } from './oauthLoopback.ts';
import type { Completion, SignInRejection } from './pendingSignIns.ts';

const TENANT = 'https://login.microsoftonline.com/harbour.example/oauth2/v2.0/authorize';
const RELAY = 'https://backend.example/connect/relay';
const CLIENT_ID = '0f8fad5b-d9cb-469f-a165-70867728950e';

let clock: ManualClock;
let port: number;
let loopback: OAuthLoopback;
let ends: (Completion | SignInRejection)[];
let complete: () => Promise<Completion>;
let classifiesBySubtype = true;
let opened: string[];
beforeEach(async () => {
  [port = 0] = await findFreePorts(1);
  clock = createManualClock();
  loopback = createTambMcpOAuthLoopback({
    texts: englishTexts,
    clock,
    hasHandlerFor: async () => false,
    openOutside: async (url) => void opened.push(url),
    ports: [port],
    adminApprovalHelpArm: (stateId) => (stateId === 'unhelped' ? 'off' : 'on'),
    relayRedirectUri: () => RELAY,
    classifyByErrorSubtype: () => classifiesBySubtype,
  });
  onTestFinished(() => loopback.dispose());
  ends = [];
  opened = [];
  complete = async () => ({});
  (await loopback.reserve()).dispose();
});

function begin(
  stateId: string,
  { serverName = 'Ledger', at = 'https://id.example/authorize', isPersonalAccount = false } = {},
) {
  const url = new URL(at);
  url.searchParams.set('redirect_uri', `http://localhost:${port}/callback`);
  url.searchParams.set('client_id', CLIENT_ID);
  url.searchParams.set('state', stateId);
  const owner = {
    complete: () => complete(),
    onCallback() {},
    onAuthCompleted: (_: string, completion: Completion) => void ends.push(completion),
    onAuthRejected: (_: string, rejection: SignInRejection) => void ends.push(rejection),
  };
  return loopback.registerPendingAuthFromUrl({
    authorizationUrl: url.href,
    serverName,
    isPersonalAccount,
    lifetimeMs: 60_000,
    owner,
  });
}

async function comeBack(query: string, { host = '127.0.0.1', headers = {} } = {}) {
  const call = request({ host, port, path: `/callback?${query}`, headers }).end();
  const [answer] = (await once(call, 'response')) as [IncomingMessage];
  return { status: answer.statusCode, text: (await answer.toArray()).join(''), headers: answer.headers };
}

const refusal = (details: { title?: string; detail?: string; additionalInfo?: Record<string, string> }) =>
  new ConnectError('refused', Code.FailedPrecondition, undefined, [
    { desc: ErrorDetailsSchema, value: create(ErrorDetailsSchema, { details }) },
  ]);

test('only a state issued by this app ends a sign-in, on every loopback address', async () => {
  expect(begin('one')).toBe('listening');
  for (const query of ['state=guessed&code=c', 'code=c'])
    expect(await comeBack(query)).toMatchObject({
      status: 400,
      text: expect.stringContaining('This sign-in link expired'),
    });
  expect((await comeBack('state=one&code=c', { headers: { host: 'rebound.example' } })).status).toBe(400);
  expect(ends).toEqual([]);

  const page = await comeBack('state=one&code=c', { host: loopbackAddresses.at(-1) });
  expect(page).toMatchObject({ status: 200, text: expect.stringContaining('Ledger connected') });
  expect(page.headers).toMatchObject({ 'referrer-policy': 'no-referrer', 'cache-control': 'no-store' });
  begin('two');
  expect((await comeBack('state=two&code=c')).status).toBe(200);
  expect(ends).toEqual([{}, {}]);
});

test.runIf(process.geteuid?.() === 0)('another user of the computer can’t end a sign-in', async () => {
  begin('one');
  for (const host of loopbackAddresses) {
    const script = `exec 3<>/dev/tcp/${host}/${port}; printf 'GET /callback?state=one&code=c HTTP/1.0\\r\\nHost: localhost:${port}\\r\\n\\r\\n' >&3; head -1 <&3`;
    const { stdout } = await promisify(execFile)('bash', ['-c', script], { uid: 65_534, cwd: '/' });
    expect(stdout).toContain('403');
  }
  expect(ends).toEqual([]);
});

test('after a short outage of the backend a reload is enough, and a second return waits for the first', async () => {
  begin('one');
  const asked = Promise.withResolvers<void>();
  complete = () => {
    asked.resolve();
    return Promise.reject(new ConnectError('away', Code.Unavailable));
  };
  const failed = comeBack('state=one&code=c');
  await asked.promise;
  expect((await comeBack('state=one&code=c')).text).toContain('Still finishing sign-in');
  await clock.advance(5000);
  const { status, text } = await failed;
  expect(status).toBe(400);
  expect(text).toContain('Reload this page.');
  expect(text).not.toContain('Close this tab');
  expect(ends).toEqual([]);
  complete = async () => ({});
  expect((await comeBack('state=one&code=c')).status).toBe(200);
  expect(ends).toEqual([{}]);
});

test('a provider’s message is shown as text, not as HTML', async () => {
  begin('one', { serverName: '<b>A&B</b>' });
  const { text } = await comeBack(
    `state=one&error=server_error&error_description=${encodeURIComponent('<script>x\u202e')}`,
  );
  expect(text).toContain('&#60;b&#62;A&#38;B&#60;/b&#62;');
  expect(text).not.toContain('<script>x');
  expect(ends).toEqual([{ failureDetail: '<script>x' }]);
});

test('details for an administrator are on the page and on the card', async () => {
  begin('blocked', { at: TENANT });
  complete = () =>
    Promise.reject(
      refusal({ detail: 'AADSTS53003: No.', additionalInfo: { mcpOAuthFailureReason: 'admin_blocked' } }),
    );
  const { status, text } = await comeBack('state=blocked&code=c');
  expect(status).toBe(400);
  for (const line of [
    'Connector: Ledger',
    `application ID: ${CLIENT_ID}`,
    'Error code: AADSTS53003',
    'Time: ',
  ])
    expect(text).toContain(line);
  expect(ends).toMatchObject([{ adminBlock: { applicationId: CLIENT_ID, aadsts: '53003' } }]);

  begin('unapproved', { at: TENANT });
  const consent = `https://login.microsoftonline.com/harbour.example/adminconsent?client_id=${CLIENT_ID}`;
  expect((await comeBack('state=unapproved&error=access_denied')).text).toContain(`href="${consent}"`);
  expect(ends[1]).toEqual({ failureDetail: expect.stringContaining(consent), adminApproval: true });
  begin('unhelped', { at: TENANT });
  expect((await comeBack('state=unhelped&error=access_denied')).text).not.toContain('adminconsent');
});

test.each([
  ['a policy', '', true, { adminBlock: { blockedAtMs: expect.any(Number) } }],
  ['a policy, where subtypes aren’t read', '', false, { failureDetail: /didn’t allow access/ }],
  ['the user, with an account of their own', TENANT, false, { failureDetail: /personal Microsoft account/ }],
  ['the user, with “Cancel”', '', true, { failureDetail: /didn’t allow access/ }, 'cancel'],
])('access is denied by %s', async (_, at, isBySubtype, expected, subtype = 'admin_policy_enforced') => {
  classifiesBySubtype = isBySubtype;
  onTestFinished(() => void (classifiesBySubtype = true));
  begin('one', at ? { at, isPersonalAccount: true } : {});
  await comeBack(`state=one&error=access_denied&error_subtype=${subtype}`);
  const [end] = ends as SignInRejection[];
  if ('adminBlock' in expected) expect(end).toMatchObject(expected);
  else expect(end).toEqual({ failureDetail: expect.stringMatching(expected.failureDetail!) });
});

test('the browser is sent on if the provider needs another step, but only to a web page', async () => {
  begin('one');
  const stepUp = (mcpOAuthStepUpUrl: string) => () =>
    Promise.reject(
      refusal({
        detail: 'Prove it',
        additionalInfo: { mcpOAuthFailureReason: 'fresh_sign_in_required', mcpOAuthStepUpUrl },
      }),
    );
  complete = stepUp('https://id.example/again');
  expect((await comeBack('state=one&code=c')).text).toContain('href="https://id.example/again?state=one"');
  const next = `https://id.example/more?state=two&redirect_uri=http://localhost:${port}/callback`;
  complete = async () => ({ continueAuthorizationUrl: next });
  expect((await comeBack('state=one&code=d')).text).toContain('https://id.example/more');
  complete = stepUp('javascript:alert(1)');
  expect((await comeBack('state=two&code=e')).text).not.toContain('javascript:');
  expect(ends).toMatchObject([{ continueAuthorizationUrl: next }, { failureDetail: 'Prove it' }]);
  expect(opened).toEqual([]);
});

test('if the browser leaves before its answer, the app opens the next page or ends the sign-in', async () => {
  const leaveAt = async (stateId: string, answer: () => Promise<Completion>) => {
    begin(stateId);
    let response: ServerResponse | undefined;
    const note = (message: unknown) => ({ response } = message as { response: ServerResponse });
    subscribe('http.server.request.start', note);
    onTestFinished(() => void unsubscribe('http.server.request.start', note));
    const call = request({ host: '127.0.0.1', port, path: `/callback?state=${stateId}&code=c` });
    call.on('error', () => {}).end();
    await new Promise<void>((resolve) => {
      complete = async () => {
        const isNoticed = once(response!, 'close');
        call.destroy();
        await isNoticed;
        resolve();
        return answer();
      };
    });
  };
  const continueAuthorizationUrl = 'https://id.example/more';
  await leaveAt('one', async () => ({ continueAuthorizationUrl }));
  await expect.poll(() => opened).toEqual([continueAuthorizationUrl]);

  const mcpOAuthStepUpUrl = 'https://id.example/again';
  const additionalInfo = { mcpOAuthFailureReason: 'fresh_sign_in_required', mcpOAuthStepUpUrl };
  await leaveAt('two', () => Promise.reject(refusal({ detail: 'Prove it', additionalInfo })));
  await expect.poll(() => ends).toEqual([{ continueAuthorizationUrl }, { failureDetail: 'Prove it' }]);
});
