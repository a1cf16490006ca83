import { create } from '@bufbuild/protobuf';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { realClock } from '../../../foundation/clock.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { backendRefusal } from '../../../local-cloud/serving/faults.ts';
import { botIds } from '../../../local-cloud/world/setup/startingIds.ts';
import { GetOrvoBotAgentAccessResponseSchema } from '../../../proto/duzaziru/v1/agent_access_pb.js';
import { SHARING_DISABLED } from '../../../contracts/host/botAccess.ts';
import { AccountChangedFailure } from '../../accounts/backend/accountClients.ts';
import { runForCaller } from '../../accounts/backend/callers.ts';
import { type BackendBench, openBackendBench } from '../../accounts/backend/testing/backendBench.ts';
import { readAccessState } from './accessState.ts';
import { agentAccessHandlers } from './agentAccessHandlers.ts';
import { createOrvoBotClientSet, type OrvoBot } from './orvoBot.ts';

const BOT = botIds.server;
let bench: BackendBench;
let orvoBot: OrvoBot;
let ada: string;
const open = (clock = realClock) =>
  createOrvoBotClientSet({
    access: bench.access,
    photoOf: () => null,
    clock,
    language: () => 'en',
    websiteUrl: 'https://www.example.test',
  });
beforeEach(async () => {
  bench = await openBackendBench();
  orvoBot = open();
  ada = await bench.signIn('ada@example.test');
});
afterEach(() => bench.close());

test('a Bot is shared with the team despite a failed status read, and published', async () => {
  const { team, teamLinkPreview } = orvoBot;
  const { control } = bench.cloud;
  expect(await teamLinkPreview.get()).toEqual({ kind: 'no_team' });
  await control.setTeams({ email: 'ada@example.test', teams: [{ id: 7, name: 'Acme', hasBilling: true }] });
  expect(await team.publish(BOT)).toEqual({ kind: 'not_shared' });
  expect(await team.awaitInPlaceShare(BOT)).toEqual({ kind: 'failed', reason: 'not_running' });

  await control.setFault({
    call: 'GetOrvoBotAgentInPlaceShareStatus',
    times: 1,
    does: backendRefusal('unavailable'),
  });
  expect(await team.shareInPlace(BOT, 7)).toEqual({ kind: 'shared' });
  expect(await team.shareInPlace(BOT, 7)).toEqual({ kind: 'shared' });
  expect(await team.publish(BOT)).toEqual({ kind: 'published' });
  const [listed] = await team.listAgents();
  expect(listed).toMatchObject({ agentId: BOT, teamId: 7, published: true });
  expect(listed, 'a group chat').not.toHaveProperty('memberAgentIds');
  await teamLinkPreview.set(7, true);
  expect(await teamLinkPreview.get()).toEqual({ kind: 'team', teamId: 7, isEnabled: true });
});

test('the wait for a share ends with its account', async () => {
  const { control } = bench.cloud;
  await control.setTeams({ email: 'ada@example.test', teams: [{ id: 7, name: 'Acme' }] });
  await control.setHabits({ sharing: { inPlaceShares: 'slow' } });
  const clock = createManualClock();
  const share = runForCaller(ada, () => open(clock).team.shareInPlace(BOT, 7));
  const read = { call: 'GetOrvoBotAgentInPlaceShareStatus' };
  await vi.waitFor(() => expect(clock.pendingMs()[0]).toBeLessThanOrEqual(1000));
  await bench.signIn('bob@example.test');
  const end = expect(share).rejects.toThrow(AccountChangedFailure);
  await clock.advance(1000);
  await end;
  expect(await control.calls(read)).toHaveLength(1);
});

test('an access update grants exactly its entries, and an outdated one grants nothing', async () => {
  const { team } = orvoBot;
  const people = [{ userId: 9, displayName: 'Ben', email: 'ben@example.test' }];
  await bench.cloud.control.setTeams({ email: 'ada@example.test', teams: [{ id: 7, name: 'Acme', people }] });
  await team.shareInPlace(BOT, 7);
  const { expectedStateToken, entries: own } = await team.getAccess(BOT);
  const entries = [
    { principal: { kind: 'team' }, role: 'user' },
    { principal: { kind: 'user', userId: 9 }, role: 'manager' },
  ] as const;
  expect(await team.updateAccess(BOT, { expectedStateToken, entries: [...entries] })).toMatchObject({
    access: { entries: [...own, ...entries] },
  });
  expect(await team.updateAccess(BOT, { expectedStateToken, entries: [] })).toEqual({ kind: 'changed' });
  expect(await team.listManagers(BOT)).toContain(9);
  await team.removePerson(BOT, 9);
  expect((await team.getAccess(BOT)).entries).toEqual([...own, entries[0]]);
  expect(await team.updateSlackSharing(BOT, { kind: 'share-workspace' })).toMatchObject({
    reason: 'sharing-disabled',
  });
});

test('an access list with an entry that this app can’t read isn’t shown at all', () => {
  const reply = create(GetOrvoBotAgentAccessResponseSchema, { state: { principals: [{ role: 1 }] } });
  expect(() => readAccessState('Get', reply, () => null)).toThrow('an update would drop it');
});

test('an invite lets in only its recipient, until it is revoked', async () => {
  const { team } = orvoBot;
  const invite = async (email: string) => {
    const made = await team.createInvite(BOT, email, { sendEmail: false, language: 'en' });
    return {
      agentId: BOT,
      code: made.kind === 'created' ? new URL(made.inviteUrl).searchParams.get('token')! : made.kind,
    };
  };
  const revoked = await invite('bob@example.test');
  await team.revokeInvite(BOT, 'bob@example.test');
  const [forBob, forEve] = [await invite('bob@example.test'), await invite('eve@example.test')];
  expect((await invite('ada@example.test')).code).toBe('already_has_access');
  await bench.cloud.control.setHabits({ sharing: { refusesTeamAccounts: true } });
  await bench.cloud.control.setTeams({ email: 'eve@example.test', teams: [{ id: 7, name: 'Acme' }] });
  expect((await invite('eve@example.test')).code).toBe('team_account');

  await bench.signIn('bob@example.test');
  expect(await team.previewInvite(revoked)).toMatchObject({ kind: 'ended', sender: { displayName: 'Ada' } });
  expect(await team.previewInvite(forBob)).toMatchObject({ kind: 'open', bot: { agentId: BOT } });
  expect(await team.previewInvite(forEve)).toMatchObject({ kind: 'invalid', sender: { displayName: 'Ada' } });
  expect(await team.acceptInvite(revoked)).toEqual({ kind: 'ended' });
  expect(await team.acceptInvite(forEve)).toEqual({ kind: 'invalid' });
  expect(await team.acceptInvite(forBob)).toMatchObject({ kind: 'granted', already: false });
  expect(await team.acceptInvite(forBob)).toMatchObject({ kind: 'granted', already: true });
});

test('a phone is linked by its code', async () => {
  const { messaging } = orvoBot;
  const address = { kind: 'phone', number: '+12025550123' } as const;
  const sent = await messaging.sendPhoneCode(address);
  const confirm = (code: string) =>
    messaging.confirmPhoneCode({ codeId: sent.kind === 'sent' ? sent.codeId : '', code, confirmMove: false });
  expect(await messaging.sendPhoneCode(address)).toMatchObject({ kind: 'rate_limited' });
  expect(await confirm('000000')).toEqual({ kind: 'wrong_code', triesLeft: 2 });
  expect(await confirm('123456')).toMatchObject({ kind: 'linked' });
  expect(await messaging.listLinkedPhones()).toMatchObject([{ address: address.number }]);
});

test('sharing a Bot fails with a specific error if the team’s administrator has turned sharing off', async () => {
  const { control } = bench.cloud;
  await control.setTeams({ email: 'ada@example.test', teams: [{ id: 7, name: 'Acme' }] });
  await control.setHabits({ sharing: { isDisabled: true } });
  const handlers = agentAccessHandlers({ ...orvoBot, rosters: { outdatedBy: (change) => change } });
  const ends = await Promise.allSettled([
    handlers.shareOrvoBotAgentInPlace({ agentId: BOT, teamId: 7 }),
    handlers.cloneOrvoBotAgentToTeam({ agentId: BOT, offerEntryId: 'one', teamId: 7 }),
    handlers.setOrvoBotAgentVisibility({ agentId: BOT, visibility: 'team' }),
    handlers.publishOrvoBotAgent({ agentId: BOT }),
  ]);
  expect(ends).toMatchObject(ends.map(() => ({ reason: { code: SHARING_DISABLED } })));
});
