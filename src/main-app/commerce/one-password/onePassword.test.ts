import { chmodSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ArgsOf, MainEdgeMethod, ResultOf } from '../../../contracts/host/mainEdge.ts';
import { createRuntimeDouble, type RuntimeDouble } from '../../../desktop-runtime/double/runtimeDouble.ts';
import { realClock } from '../../../foundation/clock.ts';
import { parseDeepLinkUrl } from '../../../foundation/deeplink/appLinks.ts';
import { englishTexts } from '../../../foundation/messages/testing/englishTexts.ts';
import { accountScopeOfPrincipal } from '../../../foundation/model/accounts/accountScope.ts';
import { type BackendBench, openBackendBench } from '../../accounts/backend/testing/backendBench.ts';
import { createOnePasswordArea, type OnePasswordDeps } from './area.ts';
import { createLocalProgram } from './localProgram.ts';

type Host = { [Method in MainEdgeMethod]: (args?: ArgsOf<Method>) => Promise<ResultOf<Method>> };

let bench: BackendBench;
let folder: string;
let slot: string;
let opened: string[];
beforeEach(async () => {
  bench = await openBackendBench();
  slot = await bench.signIn('ada@example.test');
  folder = mkdtempSync(join(tmpdir(), 'one-password-'));
  opened = [];
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(async () => {
  vi.restoreAllMocks();
  await bench.close();
  rmSync(folder, { recursive: true });
});

/** The app on a desktop with windows for other sites, or on one without. */
function start({ hasSiteWindows = true } = {}) {
  const desktop: RuntimeDouble = createRuntimeDouble();
  if (!hasSiteWindows) delete desktop.runtime.siteWindows;
  const takers = new Map<string, (link: never) => void>();
  const core = {
    clock: realClock,
    emitToPages() {},
    environment: {
      websiteUrl: { tamb: bench.cloud.addresses.website },
      childProcessEnvironment: { PATH: folder },
    },
    folders: { userData: folder },
    keepLinksOf: (route: string, take: (link: never) => void) => void takers.set(route, take),
    mainWindows: { current: () => null },
    openOutside: async (url: string) => void opened.push(url),
    runtime: desktop.runtime,
    settings: {
      getActiveAccountScope: () => accountScopeOfPrincipal({ principal: slot }),
      getAccountGeneration: () => 0,
    },
    texts: englishTexts,
  } as unknown as OnePasswordDeps['core'];
  const reported: object[] = [];
  const telemetry: OnePasswordDeps['telemetry'] = {
    record: (_event, _level, fields) => reported.push(fields),
  };
  const area = createOnePasswordArea({ core, access: bench.access, telemetry });
  const host: Host = Object.assign({}, ...area.handlers);
  const follow = (link: string) => {
    const read = parseDeepLinkUrl(link);
    if (read.ok) takers.get(read.parsed.link.route)?.(read.parsed.link as never);
  };
  const isConnected = async () => (await host.getCredentialsState()).connections.length > 0;
  return { ...desktop, area, host, follow, isConnected, reported };
}

/** Answers 1Password's page. Gives where it leads, and the link for the app. */
async function answerPage(url: string, answer: string) {
  const { origin, pathname, hash } = new URL(url);
  const body = new URLSearchParams(hash.slice(1));
  body.set('answer', answer);
  const page = await (await fetch(origin + pathname, { method: 'POST', body, headers: { origin } })).text();
  const found = (pattern: RegExp) =>
    pattern.exec(page)?.[1]?.replaceAll('&#38;', '&').replaceAll('&amp;', '&') ?? '';
  return { back: found(/1;url=([^"]+)"/), link: found(/href="(orvobot:[^"]+)"/) };
}

test.each([
  ['allow', { ok: true }],
  ['refuse', { ok: false, code: 'denied' }],
])('the redirect in the login window ends the login: %s', async (answer, outcome) => {
  const { host, siteWindows, runtime } = start();
  const open = vi.spyOn(runtime.siteWindows!, 'open');
  const done = host.connectCredentialProviderOAuth({});
  await vi.waitFor(() => expect(open.mock.results[0]?.value.page.url).toContain('/authorize'));
  const [window] = siteWindows();
  const { back } = await answerPage(open.mock.results[0]!.value.page.url, answer);
  // Any page could lead to this address; only 1Password knows the state.
  const forged = new URL(back);
  forged.searchParams.set('state', 'x'.repeat(32));
  expect(window!.follow(forged.href)).toBe(true);
  expect(window!.follow(back)).toBe(false);
  expect(await done).toEqual(outcome);
  expect(open.mock.results[0]!.value.isGone).toBe(true);
});

test('a login waits for a key that the page adds later, and closing the window uses what has arrived', async () => {
  const { host, siteWindows, runtime, settled, reported } = start();
  const open = vi.spyOn(runtime.siteWindows!, 'open');
  const begin = async () => {
    const count = open.mock.results.length;
    const done = host.connectCredentialProviderOAuth({});
    await vi.waitFor(() => expect(open.mock.results[count]?.value.page.url).toContain('/authorize'));
    const { back } = await answerPage(open.mock.results[count]!.value.page.url, 'allow');
    const window = siteWindows()[count]!;
    return { done, back, window, withoutKey: back.replace(/#.*/, '') };
  };
  const first = await begin();
  expect(first.window.follow(first.withoutKey)).toBe(true);
  await settled();
  first.window.moveWithin(first.back);
  expect(await first.done).toEqual({ ok: true });

  const second = await begin();
  second.window.follow(second.withoutKey);
  await settled();
  second.window.closeByUser();
  expect(await second.done).toMatchObject({
    ok: false,
    code: 'oauth-error',
    detail: expect.stringMatching('key'),
  });

  const third = await begin();
  third.window.closeByUser();
  expect(await third.done).toEqual({ ok: false, code: 'cancelled' });
  expect(reported.at(-1)).toMatchObject({
    outcome: 'cancelled',
    authorize_opened: true,
    callback_hit: false,
  });
});

test('a link finishes a login once, only for the account that began it here, even after a restart', async () => {
  const first = start({ hasSiteWindows: false });
  void first.host.connectCredentialProviderOAuth({});
  await vi.waitFor(() => expect(opened).toHaveLength(1));
  const { link } = await answerPage(opened[0]!, 'allow');
  first.area.dispose?.();

  const ada = slot;
  slot = await bench.signIn('rhys@example.test');
  const other = start({ hasSiteWindows: false });
  other.follow(link);
  slot = await bench.signIn('ada@example.test');
  expect(slot).toBe(ada);
  const again = start({ hasSiteWindows: false });
  const unknown = link.replace(/state=[^&]+/, `state=${'y'.repeat(32)}`);
  again.follow(unknown);
  expect(await again.isConnected()).toBe(false);
  again.follow(link);
  await vi.waitFor(async () => expect(await again.isConnected()).toBe(true));

  again.follow(link);
  await again.host.getCredentialsState();
  expect(await bench.cloud.control.calls({ call: 'CompleteOnePasswordOAuth' })).toHaveLength(1);
  const kept = readFileSync(join(folder, 'onepassword-oauth.json'), 'utf8');
  expect(JSON.parse(kept)).toEqual({ v: 1, states: [] });
});

test('one request is decided in the browser at a time', async () => {
  const { host, follow } = start();
  const ask = (accessRequestId: string, appLink = 'onepassword://x?access_request_reference=ref') =>
    host.approveOnePasswordInBrowser({ accessRequestId, appLink });
  const answer = (id: string) =>
    follow(`orvobot://app/v1/onepassword-approval-callback?accessRequestId=${id}&status=authorized`);
  expect(await ask('one', 'https://evil.example?access_request_reference=ref')).toEqual({
    status: 'unopened',
  });
  const [one, two] = [ask('one'), ask('two')];
  expect(await one).toEqual({ status: 'superseded' });
  answer('one');
  answer('two');
  expect(await two).toEqual({ status: 'authorized' });
  expect(new URL(opened[1]!).hash).toBe('#access_request_reference=ref&access_request_id=two');
});

test('a service account is made by the user’s own 1Password, and its token is told to nobody else', async () => {
  const program = join(folder, 'op');
  const answers = `case "$1 $2" in
    "account list") echo '[{"account_uuid":"A1","email":"ada@example.test","url":"my.example"}]';;
    "vault list") echo '[{"id":"v1","name":"Orvo Bot"}]';;
    "service-account create") echo "ops_made-here";;
    *) echo "[ERROR] 2026/03/01 10:00:00 no such item" >&2; exit 1;;
  esac`;
  writeFileSync(program, `#!/bin/sh\n${answers}\n`);
  chmodSync(program, 0o755);
  const { host } = start();
  expect(await host.detectCredentialMint()).toEqual({ mode: 'none' });
  await host.setOnePasswordPreviousIntegration({ usePreviousIntegration: true });
  const ready = await host.detectCredentialMint();
  const accounts = ready.mode === 'app' ? ready.accounts : [];
  const { connections } = await host.startCredentialMint({ ...accounts[0]!, vaultName: 'Orvo Bot' });
  expect(connections).toMatchObject([{ kind: 'service-account', lifecycle: 'active' }]);
  const { connectionId, vaultName } = connections[0]!;
  const renewed = await host.startCredentialMint({ ...accounts[0]!, vaultName, connectionId });
  expect(renewed.connections).toMatchObject([{ connectionId }]);
  expect(JSON.stringify(await bench.cloud.control.calls())).not.toContain('ops_made-here');

  const local = createLocalProgram({ PATH: folder }, program);
  await expect(local.moveItem('i', { accountUuid: 'A1', from: 'a', to: 'b' })).rejects.toMatchObject({
    detail: 'no such item',
  });
});

test('a login that is already being moved isn’t moved twice', async () => {
  const moves = join(folder, 'moves');
  const program = join(folder, 'op');
  writeFileSync(program, `#!/bin/sh\necho "$3 $5 $7" >> ${moves}\n/bin/sleep 0.2\n`);
  chmodSync(program, 0o755);
  const { host, follow } = start({ hasSiteWindows: false });
  await host.setOnePasswordPreviousIntegration({ usePreviousIntegration: true });
  await host.startCredentialMint({ serviceAccountToken: 'ops_former' });
  await host.setOnePasswordPreviousIntegration({ usePreviousIntegration: false });
  const connecting = host.connectCredentialProviderOAuth({});
  await vi.waitFor(() => expect(opened).toHaveLength(1));
  follow((await answerPage(opened[0]!, 'allow')).link);
  expect(await connecting).toEqual({ ok: true });
  const [former] = (await host.getCredentialsState()).previousVaults;
  const move = () => host.moveCredentialVaultItem({ connectionId: former!.connectionId, itemId: 'tide' });
  expect(await Promise.all([move(), move()])).toEqual([{ ok: true }, { ok: true }]);
  expect(readFileSync(moves, 'utf8')).toBe('tide vault-former vault-shared\n');
});
