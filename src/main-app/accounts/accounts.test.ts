import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import { accountScopeOfPrincipal } from '../../foundation/model/accounts/accountScope.ts';
import { backendRefusal } from '../../local-cloud/serving/faults.ts';
import type { AuthStatus } from '../../contracts/host/authStatus.ts';
import { openAccountsBench } from './testing/accountsBench.ts';

let bench: Awaited<ReturnType<typeof openAccountsBench>>;
afterEach(() => bench.close());

const slotOf = (status: AuthStatus) => (status.kind === 'logged-in' ? (status.authId ?? '') : status.kind);
const scopeOf = (principal: string) => accountScopeOfPrincipal({ principal });
const statusesTold = () =>
  bench.told.flatMap(([event, payload]) =>
    event === 'mivren-auth-status-changed' ? [slotOf(payload as AuthStatus)] : [],
  );

test('settings, box, machines and pages follow the sign-in', async () => {
  bench = await openAccountsBench();
  const app = bench.start();
  const followed: [slot: string, shown: string | undefined][] = [];
  app.tracker.follow((account) => followed.push([account?.slot ?? 'logged-out', statusesTold().at(-1)]));
  await vi.waitFor(async () => expect(await app.admission.getStatus()).toEqual({ kind: 'logged-out' }));
  const slots: string[] = [];
  for (const email of ['ada@example.test', 'bob@example.test']) {
    bench.user.email = email;
    const slot = slotOf(await app.auth.addMivrenAccount());
    slots.push(slot);
    await vi.waitFor(() => expect(statusesTold()).toContain(slot));
    expect(bench.settings.getActiveAccountScope()).toBe(scopeOf(slot));
    await app.runtime.whenIdle();
    await app.teams.awaitTeamSelectionIdle();
    expect(await app.machines.ensure(await app.admission.getStatus())).toBe(true);
    expect(await app.experiments.waitForHydratedStatsigUserId()).toBe(true);
  }
  // Each account has read its own team's rules, and has registered this computer once.
  const bearersOf = async (call: string) =>
    (await bench.cloud.control.calls({ call })).map(({ headers }) => headers.authorization);
  expect(new Set(await bearersOf('GetTeamAdminSettingsOrEmptyIfNotInTeam')).size).toBe(2);
  expect(await bearersOf('RegisterTambMachine')).toHaveLength(2);

  // The gate of the Messages tools is off.
  await vi.waitFor(() =>
    expect(bench.box.settings).toMatchObject({ messagesEnabled: false, selectedTeam: null }),
  );

  bench.settings.setLocalToolPermissionCeiling('never');
  await app.auth.logout();
  await vi.waitFor(() => expect(statusesTold().at(-1)).toBe('logged-out'));
  expect(bench.settings.getActiveAccountScope()).toBeUndefined();
  expect(bench.settings.getLocalToolPermissionCeiling()).toBeUndefined();
  expect(bench.settings.getHeldAccountScopes().sort()).toEqual(slots.map(scopeOf).sort());
  expect(bench.told.filter(([event]) => event === 'departed')).toHaveLength(2);
  // Pages must have switched to an account before they hear anything else about it.
  expect(followed).toEqual(['logged-out', ...slots, 'logged-out'].map((slot) => [slot, slot]));
});

test('a sign-in doesn’t overwrite settings that a later version of the app has written', async () => {
  bench = await openAccountsBench();
  const path = join(bench.folder, 'settings.json');
  const later = '{"version":2,"themePreference":"dark"}';
  writeFileSync(path, later);
  const app = bench.start();
  const slot = slotOf(await app.auth.loginMivren());
  await app.runtime.whenIdle();
  await vi.waitFor(() => expect(bench.box.settings).toMatchObject({ messagesEnabled: false }));
  expect(bench.settings.getActiveAccountScope()).toBe(scopeOf(slot));
  expect(readFileSync(path, 'utf8')).toBe(later);
});

test('a sign-in that the browser finishes late is found when the user comes back', async () => {
  bench = await openAccountsBench({ env: { TAMB_LOGIN_BROWSER_WAIT_MS: '1' } });
  const app = bench.start();
  await vi.waitFor(async () => expect(await app.admission.getStatus()).toEqual({ kind: 'logged-out' }));
  const page = Promise.withResolvers<string>();
  app.auth.subscribeLoginFlight((flight) => flight && page.resolve(flight.loginUrl));
  bench.user.email = null;
  expect(await app.auth.loginMivren()).toMatchObject({ cause: 'login-did-not-finish' });
  await bench.cloud.control.approveLogin({ url: await page.promise, email: 'ada@example.test' });
  bench.window.minimize();
  bench.window.show();
  await vi.waitFor(async () => expect(await app.admission.getStatus()).toMatchObject({ kind: 'logged-in' }));
});

test('the team’s permission ceiling still holds after a start without a backend', async () => {
  bench = await openAccountsBench();
  const first = bench.start();
  await first.auth.loginMivren();
  await vi.waitFor(() => expect(statusesTold()).not.toEqual([]));
  await first.runtime.whenIdle();
  await first.dispose();
  bench.settings.setLocalToolPermissionCeiling('never');
  bench.settings.setMessagesEnabled(true);

  await bench.cloud.control.setFault({
    call: 'GetTeamAdminSettingsOrEmptyIfNotInTeam',
    does: backendRefusal('unavailable'),
  });
  await bench.cloud.control.setFault({ call: 'BootstrapStatsig', does: backendRefusal('unavailable') });
  bench.told.length = 0;
  const next = bench.start();
  expect(await next.admission.getStatus()).toMatchObject({ kind: 'logging-in' });
  await vi.waitFor(async () => expect(await next.admission.getStatus()).toMatchObject({ kind: 'logged-in' }));
  await next.runtime.whenIdle();
  const restored = { phase: 'restore', outcome: 'restored', result: 'team_missing' };
  await vi.waitFor(() => expect(bench.told).toContainEqual(['sign-in', restored]));
  expect(bench.settings.getLocalToolPermissionCeiling()).toBe('never');
  expect(bench.settings.getMessagesEnabled()).toBe(true);
});

test('the box of a custom gateway belongs to the first account that signs in', async () => {
  bench = await openAccountsBench({ env: { TAMB_HOST_GATEWAY_URL: 'http://127.0.0.1:9' } });
  const app = bench.start();
  await app.admission.getStatus();
  const adaId = slotOf(await app.auth.loginMivren());
  await vi.waitFor(() => expect(statusesTold()).toContain(adaId));
  await app.runtime.whenIdle();

  bench.user.email = 'bob@example.test';
  const bobId = slotOf(await app.auth.addMivrenAccount());
  await vi.waitFor(async () =>
    expect(await app.admission.getStatus()).toMatchObject({ kind: 'logged-out', cause: 'account-refused' }),
  );
  expect(statusesTold()).not.toContain(bobId);
  await expect(app.auth.getValidAccessToken()).rejects.toThrow();
  expect(bench.settings.getHeldAccountScopes()).not.toContain(scopeOf(bobId));

  // Data without a known owner can be claimed only by accounts that were signed in at the start.
  rmSync(join(bench.folder, 'account-bindings.json'));
  writeFileSync(join(bench.folder, 'box-store-id'), '1');
  await app.auth.loginMivren();
  await vi.waitFor(async () =>
    expect(await app.admission.getStatus()).toMatchObject({ cause: 'claim-needs-startup' }),
  );
});

test('the box hears of another team before the pages do', async () => {
  bench = await openAccountsBench({
    teams: [
      { id: 7, name: 'Acme' },
      { id: 8, name: 'Bolt' },
    ],
  });
  const app = bench.start();
  await app.auth.addMivrenAccount();
  await vi.waitFor(() => expect(app.experiments.isAuthenticatedBootstrapPending()).toBe(false));
  await app.teams.selectTeam(7);
  await app.teams.awaitTeamSelectionIdle();
  const before = bench.told.length;
  await app.teams.selectTeam(8);
  const events = bench.told.slice(before).map(([event]) => event);
  expect(events.filter((event) => event.endsWith('team-changed'))).toEqual([
    'box-team-changed',
    'mivren-team-changed',
  ]);
  // The feature gates are read again for that team.
  await vi.waitFor(async () => {
    const asked = await bench.cloud.control.calls({ call: 'BootstrapStatsig' });
    expect(asked.at(-1)?.headers['x-mivren-team-id']).toBe('8');
  });
});
