import { Code, ConnectError } from '@connectrpc/connect';
import { expect, test, vi } from 'vitest';
import {
  LocalToolControls_PermissionCeiling as Ceiling,
  TambAutoReviewRulesInEffect_Source as Source,
} from '../../../proto/duzaziru/v1/team_controls_pb.js';
import { fetchMivrenProfile } from './profile.ts';
import { fetchTeamInviteEligibility, sendTeamInvites } from './teamInvites.ts';
import { fetchTeamMemberPolicy } from './teamPolicy.ts';
import { designatedTeam, fetchTeamMemberships } from './teams.ts';
import { scriptedBackend } from './testing/scriptedBackend.ts';

const refuse = () => {
  throw new ConnectError('no', Code.Unavailable);
};

test('a profile is read even if its teams can’t be', async () => {
  const getMe = () => ({
    firstName: ' Ada ',
    email: ' ada@example.test ',
    profilePictureUrl: ' ',
    emailDomainType: 'work',
  });
  const ada = {
    displayName: 'Ada',
    email: 'ada@example.test',
    isWorkAccount: true,
    connectorAccountType: 'work',
  };
  const readFrom = (answers: Parameters<typeof scriptedBackend>[0]) =>
    fetchMivrenProfile(scriptedBackend(answers));
  expect(await readFrom({ getMe, getTeams: () => ({ teams: [{ id: 1 }] }) })).toEqual({
    ...ada,
    isVeltamordUser: true,
  });
  expect(await readFrom({ getMe, getTeams: refuse })).toEqual({ ...ada, isVeltamordUser: false });
  expect(await readFrom({ getMe: () => ({}) })).toEqual({ isVeltamordUser: false, isWorkAccount: false });
  await expect(readFrom({ getMe: refuse })).rejects.toMatchObject({ code: Code.Unavailable });
});

test('the user’s own paying team is listed first and designated, however the backend orders them', async () => {
  const teams = [
    { id: 4, hasBilling: true },
    { id: 5, isDirectMember: true },
    { id: 6, isDirectMember: true, hasBilling: true },
  ];
  const listed = await fetchTeamMemberships(scriptedBackend({ getTeams: () => ({ teams }) }));
  expect([listed.map(({ id }) => id), designatedTeam(listed)?.id]).toEqual([[6, 5, 4], 6]);
});

test('a team’s limits apply, even those that this version doesn’t know', async () => {
  const policyOf = async (settings: object) => {
    const answers = { getTeamAdminSettingsOrEmptyIfNotInTeam: () => settings };
    return (await fetchTeamMemberPolicy(scriptedBackend(answers))).memberPolicy;
  };
  const noRules = { allowInstructions: [], blockInstructions: [] };
  expect(await policyOf({})).toEqual({
    localEgressMode: 'member',
    agentEmailAllowed: false,
    teamBotSharingAllowed: true,
    autoReviewTeamEnforced: false,
    autoReviewTeamRules: noRules,
    autoReviewRulesInEffect: { kind: 'none' },
    connectorWritesNeedApproval: false,
    connectorWriteTrustedUrls: [],
  });
  const rulesInEffect = { source: Source.TEAM_ADDS, allowInstructions: [' reads ', 'reads', ''] };
  const strict = {
    localToolControls: { permissionCeiling: 99 as Ceiling },
    localEgressControls: { mode: 99 },
    viewerMayShareTeamBots: false,
    tambAutoReviewControls: { rulesInEffect },
  };
  expect(await policyOf(strict)).toMatchObject({
    localToolPermissionCeiling: 'never',
    localEgressMode: 'always_off',
    teamBotSharingAllowed: false,
    autoReviewRulesInEffect: { kind: 'adds', rules: { ...noRules, allowInstructions: ['reads'] } },
  });
  expect(await policyOf({ tambAutoReviewControls: {} })).toMatchObject({
    autoReviewRulesInEffect: { kind: 'unknown' },
  });
});

test('each invite succeeds or fails by itself, and at most 20 are sent', async () => {
  const emails = Array.from({ length: 25 }, (_, index) => `${index}@example.test`);
  const isRefused = (email: string) => email.startsWith('1');
  const access = scriptedBackend({ sendTeamInvite: ({ email }) => (isRefused(email) ? refuse() : {}) });
  const invited = emails.slice(0, 20);
  expect(await sendTeamInvites(access, { teamId: 3, emails, surface: 'settings' })).toEqual({
    sent: invited.filter((email) => !isRefused(email)),
    failed: invited.filter(isRefused),
    unsure: [],
  });
});

test.each([
  ['unsure', 'ECONNRESET'],
  ['failed', 'ECONNREFUSED'],
])('an invite without an answer is %s after %s, and isn’t sent twice', async (outcome, code) => {
  const fetch = vi.fn(() => Promise.reject(new TypeError('fetch failed', { cause: { code } })));
  const invites = { teamId: 3, emails: ['kim@example.test'], surface: 'settings' };
  expect(await sendTeamInvites({ ...scriptedBackend({}), fetch }, invites)).toMatchObject({
    [outcome]: invites.emails,
  });
  const calls: unknown[][] = fetch.mock.calls;
  expect(calls.filter(([input]) => String(input).endsWith('/SendTeamInvite'))).toHaveLength(1);
});

const team = {
  id: 3,
  name: 'Three',
  hasBilling: true,
  seats: 2,
  isDirectMember: true,
  isEnterprise: false,
  iconUrl: null,
};
test.each([
  ['a team that pays', {}, {}, true, 'eligible'],
  ['members come from elsewhere', {}, { isScimSynced: true }, true, 'ineligible'],
  ['an enterprise', { isEnterprise: true }, {}, true, 'ineligible'],
  ['nobody pays', { hasBilling: false }, {}, true, 'ineligible'],
  ['a member without the right', {}, {}, false, 'ineligible'],
])('a member is $4 to invite: %s', async (_, changes, members, viewerCanInviteMembers, kind) => {
  const access = scriptedBackend({ getTeamMembers: () => members });
  const question = { team: { ...team, ...changes }, viewerCanInviteMembers };
  expect((await fetchTeamInviteEligibility(access, question)).kind).toBe(kind);
});
