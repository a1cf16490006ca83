import { expect, test } from 'vitest';
import type { AccessEntry, AgentAccess, SlackSharing } from '../../../contracts/host/botAccess.ts';
import { texts } from '../../platform/messages/activeCatalog.ts';
import { planAccessRows } from './planAccessRows.ts';
import { detailsFromAccess, type ShareSetting } from './shareDetails.ts';
import { applySlackChange, slackShareViewOf } from './slackSharing.ts';

const grant = (principal: AccessEntry['principal']): AccessEntry => ({ principal, role: 'user' });
const user = (userId: number) => grant({ kind: 'user', userId });
const team = grant({ kind: 'team' });
const organization = grant({ kind: 'organization' });
const otherTeam = grant({ kind: 'other_team', teamId: 3 });
const deletedGroup = grant({ kind: 'group', groupId: '9' });

const accessOf = (entries: AccessEntry[]): AgentAccess => ({
  entries,
  teamRowOn: entries.includes(team),
  groupsEnabled: true,
  expectedStateToken: '1',
  availableRoles: ['user', 'manager'],
  creatorUserId: 1,
  viewerUserId: 2,
  deletedGroupIds: ['9'],
});
const nobody = { userId: null, name: '', email: '', avatarSrc: null };
const setting: ShareSetting = {
  audience: 'shared',
  viewer: nobody,
  owner: nobody,
  everyone: { teamName: 'Acme', label: 'Acme', iconSrc: null },
  canShare: false,
  teammates: [],
};

test.each([
  [[user(1), user(2), user(5)], { kind: 'people', othersCount: 2 }],
  [[team, user(2)], { kind: 'team', teamName: 'Acme' }],
  [[team, otherTeam], { kind: 'teams', teamName: 'Acme' }],
  [[team, organization], { kind: 'organization', organizationName: null }],
])('who a Bot is shared with, as shown to somebody who doesn’t own it: %#', (entries, reach) => {
  expect(detailsFromAccess(setting, accessOf(entries), texts.get()).reach).toEqual(reach);
});

test('the organization replaces the team without a confirmation, and grants without a name stay', () => {
  const list = accessOf([user(1), team, deletedGroup, otherTeam]);
  expect(planAccessRows(list, 'shared', { kind: 'set-organization-row', role: 'collaborator' })).toEqual({
    entries: [user(1), deletedGroup, otherTeam, organization],
    confirmation: null,
  });
  expect(detailsFromAccess(setting, list, texts.get()).members).toMatchObject([
    { name: 'Deleted group' },
    { teamId: 3 },
  ]);
});

test('an unpublished Bot lists neither team nor organization, since sharing with one person drops them', () => {
  const draft = { ...setting, audience: 'private' } as const;
  const { members, generalAccess } = detailsFromAccess(
    draft,
    accessOf([team, organization, otherTeam]),
    texts.get(),
  );
  expect([members, generalAccess]).toMatchObject([[{ teamId: 3 }], { kind: 'invited' }]);
});

test('Slack channels with the Bot in them come first, and only a found channel can be added', () => {
  const channel = (name: string, botIsMember = false) => ({
    channelId: name,
    name,
    isPrivate: false,
    botIsMember,
  });
  const sharing: SlackSharing = {
    enabled: true,
    slackTeamId: 'T',
    slackWorkspaceName: 'Acme',
    workspaceShared: false,
    workspaceReach: false,
    channels: [channel('b'), channel('z', true)],
  };
  expect(applySlackChange(sharing, { kind: 'add-channel', channelId: 'x' }, [channel('a')])).toBe(sharing);
  const added = applySlackChange(sharing, { kind: 'add-channel', channelId: 'a' }, [channel('a')]);
  expect(slackShareViewOf(added, { isEditable: true, locale: 'en' })).toMatchObject({
    channels: [{ name: 'z' }, { name: 'a' }, { name: 'b' }],
    memberChannelCount: 1,
  });
});
