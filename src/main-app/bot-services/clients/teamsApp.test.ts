import { afterEach, beforeEach, expect, test } from 'vitest';
import { TEAMS_SERVER_NOT_READY } from '../../../contracts/host/teamsApp.ts';
import { realClock } from '../../../foundation/clock.ts';
import { backendRefusal } from '../../../local-cloud/serving/faults.ts';
import { botIds } from '../../../local-cloud/world/setup/startingIds.ts';
import { type BackendBench, openBackendBench } from '../../accounts/backend/testing/backendBench.ts';
import { createOrvoBotClientSet, type OrvoBot } from './orvoBot.ts';

const agentId = botIds.server;
let bench: BackendBench;
let authId: string;
let teams: OrvoBot['teams'];
let links: OrvoBot['teamsAccountLink'];
beforeEach(async () => {
  bench = await openBackendBench();
  ({ teams, teamsAccountLink: links } = createOrvoBotClientSet({
    access: bench.access,
    photoOf: () => null,
    clock: realClock,
    language: () => 'en',
    websiteUrl: bench.cloud.addresses.website,
  }));
  authId = await bench.signIn('ada@example.test');
});
afterEach(() => bench.close());

/** Answers a page of Microsoft's as its user would. */
async function answer(url: string | null | undefined, value: string) {
  const { origin, pathname, hash } = new URL(url ?? '');
  const body = new URLSearchParams(hash.slice(1));
  body.set('answer', value);
  await fetch(origin + pathname, { method: 'POST', body, headers: { origin } });
}
async function connect(value: string) {
  const { consentUrl, nonce } = await teams.startConnect({
    agentId,
    requestAdminScopes: false,
    grantScopeTeam: false,
  });
  await answer(consentUrl, value);
  return teams.getInstallState({ agentId, consentNonce: nonce });
}
const install = (tenantId: string | null) => teams.install({ agentId, tenantId, installPersonal: true });

test('Teams apps are unavailable, not failed, if the backend doesn’t support them', async () => {
  await bench.cloud.control.setFault({
    call: 'GetOrvoBotTeamsInstallState',
    does: backendRefusal('unimplemented'),
  });
  expect(await teams.getInstallState({ agentId })).toMatchObject({
    status: 'unavailable',
    failureReason: TEAMS_SERVER_NOT_READY,
  });
});

test('an app waits for its admin, is refused, installed, updated and removed', async () => {
  expect(await teams.getInstallState({ agentId: botIds.box })).toMatchObject({
    status: 'unsupported_harness',
  });
  expect(await install(null)).toEqual({ kind: 'not_connected' });
  expect(await connect('decline')).toMatchObject({ consentResult: 'access_denied', connectedAccount: null });
  expect(await connect('harbour-365')).toMatchObject({
    status: 'connected',
    consentResult: null,
    connectedAccount: { tenantId: 'harbour-365', username: 'ada@example.test' },
  });
  await connect('coast-path-365');
  expect(await install(null)).toMatchObject({
    kind: 'tenant_required',
    tenants: [{ displayName: 'Harbour Studio' }, { displayName: 'Coast Path Volunteers' }],
  });

  expect(await install('coast-path-365')).toEqual({ kind: 'pending_admin_approval' });
  const state = () => teams.getInstallState({ agentId });
  const { teamsAdminCenterUrl } = await state();
  await answer(teamsAdminCenterUrl, 'deny');
  expect((await state()).rejectionNote).toContain('summer');
  await install('coast-path-365');
  await answer(teamsAdminCenterUrl, 'approve');
  expect(await install('coast-path-365')).toMatchObject({
    kind: 'installed',
    tenant: { displayName: 'Coast Path Volunteers' },
    isReadyToAdd: true,
  });

  expect(await teams.reinstall({ agentId })).toEqual({ kind: 'up_to_date' });
  await answer(teamsAdminCenterUrl, 'outdate');
  expect(await teams.reinstall({ agentId })).toEqual({ kind: 'update_in_review' });
  expect(await teams.disconnect({ agentId, tenantId: 'coast-path-365' })).toEqual({
    stillInstalledAgentIds: [agentId],
  });
  expect(await teams.uninstall(agentId)).toEqual({ kind: 'removed', catalogRemovalPendingAdmin: true });
});

test('a user links their own identity, for the account that asked', async () => {
  const start = await links.start({ tenantHint: null, accountSlot: authId });
  if (!('authorizationUrl' in start)) throw new Error(start.refused);
  await answer(start.authorizationUrl, 'harbour-365');
  expect(await links.getStatus()).toMatchObject({
    links: [{ tenantId: 'harbour-365' }],
    teamEnablement: null,
  });
  expect(await links.unlink('harbour-365')).toEqual({ unlinked: true });
  await expect(links.start({ tenantHint: null, accountSlot: 'somebody-else' })).rejects.toThrow(
    'account changed',
  );
});

test('linking is refused with a reason if Microsoft Teams isn’t enabled for the team', async () => {
  await bench.cloud.control.setTeams({
    email: 'ada@example.test',
    teams: [{ id: 7, name: 'Harbour Studio' }],
  });
  expect(await links.start({ tenantHint: null, accountSlot: authId })).toEqual({
    refused: 'Microsoft Teams isn’t enabled for your team.',
  });
});
