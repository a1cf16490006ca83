import { expect, test, vi } from 'vitest';
import type { InvitePreview } from '../../../contracts/host/botAccess.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { resolveDirectoryPhotos } from '../team/directoryPhotos.ts';
import { openTestClient } from '../testing/testClient.ts';
import { createTestHost } from '../testing/testHost.ts';

const link = { agentId: 'sous', code: 'code' };
const sender = { displayName: 'Rhys', avatarPhoto: null };
const bot = { agentId: 'sous', name: 'Sous', avatarShape: '', avatarColor: '', avatarPhoto: null };

async function open(handlers: ReturnType<typeof createTestHost>['handlers']) {
  const host = createTestHost();
  Object.assign(host.handlers, { reportBotShare: () => null }, handlers);
  const { client, clock } = await openTestClient(host, createManualClock());
  await clock.advance(0);
  return { host, client, settle: () => clock.advance(0) };
}

async function invited(preview: InvitePreview, accept: () => unknown = () => null) {
  const opened = await open({ previewOrvoBotAgentInvite: () => preview, acceptOrvoBotAgentInvite: accept });
  const { agentInvite } = opened.client;
  let readsLeft = 1;
  const arrival = {
    roster: { findAgent: async () => (readsLeft--, { kind: 'missing' as const }) },
    isListed: () => readsLeft === 0,
    addToSidebar: vi.fn(),
    focusAgent: vi.fn(),
  };
  agentInvite.open(link);
  await agentInvite.loadPreview(arrival);
  return { ...opened, agentInvite, arrival, stage: () => agentInvite.shown.get()?.stage };
}

test.each<[InvitePreview, string]>([
  [{ kind: 'ended', sender }, 'ended'],
  [{ kind: 'invalid', sender }, 'wrong-account'],
  [{ kind: 'invalid', sender: null }, 'invalid'],
  [{ kind: 'retry' }, 'unavailable'],
])('the preview %j shows as %s, and can’t be accepted', async (preview, shown) => {
  const accept = vi.fn();
  const { agentInvite, arrival, stage } = await invited(preview, accept);
  await agentInvite.accept(arrival);
  expect(stage()?.kind).toBe(shown);
  expect(accept).not.toHaveBeenCalled();
});

test('an invitation is accepted once, and its Bot opened when the roster has it', async () => {
  const accept = vi.fn(() => ({ kind: 'granted', agentId: 'granted-id', already: false }));
  const { agentInvite, arrival, stage } = await invited({ kind: 'open', bot, sender }, accept);
  await Promise.all([agentInvite.accept(arrival), agentInvite.accept(arrival)]);
  expect(accept.mock.calls).toEqual([[link]]);
  expect(arrival.addToSidebar.mock.calls).toEqual([['granted-id']]);
  expect(arrival.focusAgent.mock.calls).toEqual([['granted-id']]);
  expect(stage()).toBeUndefined();
});

test.each([
  [{ kind: 'granted', agentId: 'granted-id', already: true }, undefined, [['granted-id']]],
  [{ kind: 'ended' }, { kind: 'ended', sender }, []],
  [{ kind: 'retry' }, { kind: 'unavailable' }, []],
])(
  'an invitation accepted before is answered with %j, and leads to the Bot if the user still has it',
  async (answer, shown, opened) => {
    const { arrival, stage } = await invited({ kind: 'accepted', sender }, () => answer);
    expect(stage()).toEqual(shown);
    expect(arrival.focusAgent.mock.calls).toEqual(opened);
  },
);

test.each([
  ['retry', { kind: 'open', acceptance: 'failed' }],
  ['ended', { kind: 'ended', sender }],
  ['invalid', { kind: 'invalid' }],
])('an acceptance that ends in %s says so', async (kind, shown) => {
  const { agentInvite, arrival, stage } = await invited({ kind: 'open', bot, sender }, () => ({ kind }));
  await agentInvite.accept(arrival);
  expect(stage()).toMatchObject(shown);
});

test('a late grant neither closes a newer invitation nor opens its Bot', async () => {
  const granted = () => ({ kind: 'granted', agentId: 'sous', already: false });
  const { agentInvite, arrival, stage } = await invited({ kind: 'open', bot, sender }, granted);
  const accepting = agentInvite.accept(arrival);
  agentInvite.open({ agentId: 'other', code: 'other' });
  await accepting;
  expect(stage()).toEqual({ kind: 'loading' });
  expect(arrival.focusAgent).not.toHaveBeenCalled();
});

test('a revoked invite goes at once, and comes back when the revoke fails', async () => {
  const inviteOf = (email: string) => ({ email, createdAtMs: 1, expiresAtMs: 2, lastSharedAtMs: 1 });
  const invites = ['kim@a.test', 'Kim@a.test', 'noor@a.test'].map(inviteOf);
  const listed = { invites, capUsage: { used: 1, limit: 20 } };
  const { client, settle } = await open({ listOrvoBotAgentInvites: () => listed });
  const seen: unknown[] = [];
  const list = client.botInvites.snapshotsFor('record');
  client.botInvites.watch('record');
  await settle();
  list.subscribe(() => seen.push(shownValue(list.get())));
  await expect(client.botInvites.revoke('record', 'kim@a.test')).rejects.toThrow();
  expect(seen).toEqual([{ invites: [invites[2]], capUsage: { used: 0, limit: 20 } }, listed]);
});

test('a revoke whose answer was lost has worked if the invite is gone', async () => {
  let invites = [{ email: 'Kim@a.test', createdAtMs: 1, expiresAtMs: 2, lastSharedAtMs: 1 }];
  const { client } = await open({
    listOrvoBotAgentInvites: () => ({ invites, capUsage: null }),
    revokeOrvoBotAgentInvite() {
      invites = [];
      throw new Error('lost');
    },
  });
  await expect(client.botInvites.revoke('record', 'kim@a.test')).resolves.toBeUndefined();
});

test('an invite whose answer was lost still gets its link, without a second mail', async () => {
  const invites: object[] = [];
  const create = vi.fn(({ email, sendEmail }: Record<string, unknown>) => {
    const invite = { email, createdAtMs: 1, expiresAtMs: 2, lastSharedAtMs: create.mock.calls.length };
    invites.splice(0, 1, invite);
    if (sendEmail) throw new Error('lost');
    return { kind: 'created', invite, inviteUrl: 'https://a.test/invite', inviteEmailSent: false };
  });
  const { client, settle } = await open({
    listOrvoBotAgentInvites: () => ({ invites: [...invites], capUsage: null }),
    createOrvoBotAgentInvite: create,
  });
  client.botInvites.watch('record');
  await settle();
  expect(await client.botInvites.create('record', 'kim@a.test', true)).toMatchObject({
    kind: 'created',
    inviteUrl: 'https://a.test/invite',
    inviteEmailSent: true,
  });
  expect(create.mock.calls.map(([{ sendEmail }]) => sendEmail)).toEqual([true, false]);
});

test('a write that waits its turn isn’t sent for the next account', async () => {
  const first = Promise.withResolvers<null>();
  const add = vi.fn(() => first.promise);
  const { host, client, settle } = await open({
    addOrvoBotAgentManager: add,
    listOrvoBotAgentManagers: () => [],
  });
  const writes = Promise.allSettled([1, 2].map((userId) => client.botManagers.add('record', userId)));
  await settle();
  host.signIn('bob');
  await vi.waitUntil(() => client.accountSlot.get() === 'bob');
  first.resolve(null);
  await writes;
  expect(add.mock.calls).toEqual([[{ serverId: 'record', userId: 1 }]]);
});

test('a change of team ends the invite dialog, and the link preview follows it', async () => {
  let teamId = 7;
  const [set, send] = [vi.fn((args) => ({ kind: 'team', ...args })), vi.fn()];
  const { host, client, settle } = await open({
    getMivrenSelectedTeam: () => ({ selectedTeamId: teamId, fallback: null }),
    getMivrenTeamInviteEligibility: () => ({ kind: 'eligible', teamId, isUnifiedTeam: false }),
    getOrvoBotTeamLinkPreview: () => ({ kind: 'team', teamId, isEnabled: false }),
    setOrvoBotTeamLinkPreview: set,
    sendMivrenTeamInvites: send,
  });
  const { teamInvite, teamBotLinkPreview: linkPreview } = client;
  teamInvite.loadEligibility();
  await Promise.all([linkPreview.load(), settle()]);
  teamInvite.open('settings');
  expect(teamInvite.dialog.get()).toEqual({ teamId: 7, surface: 'settings' });

  teamId = 8;
  host.emit('mivren-team-changed', { selectedTeamId: 8, fallback: null, kept: false });
  await Promise.all([linkPreview.setEnabled(true), teamInvite.sendInvites(['kim@a.test']), settle()]);
  expect([set.mock.calls, send.mock.calls]).toEqual([[], []]);
  await linkPreview.setEnabled(true);
  expect(set.mock.calls).toEqual([[{ teamId: 8, isEnabled: true }]]);
});

test('directory photos get addresses, and missing fields stay missing', () => {
  const person = { userId: 1, name: 'Kim', email: '', avatarPhoto: 'key' };
  expect(resolveDirectoryPhotos({ listedPeople: [person] }, (key) => `at/${key}`)).toStrictEqual({
    listedPeople: [{ ...person, avatarPhoto: 'at/key' }],
  });
});
