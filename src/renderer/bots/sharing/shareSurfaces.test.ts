import { describe, expect, test } from 'vitest';
import type { AgentAccess } from '../../../contracts/host/botAccess.ts';
import { DAY_MS, HOUR_MS } from '../../../foundation/timing/durations.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { type AgentRow, blankRow, SERVER_HARNESS } from '../../client/roster/agentRow.ts';
import type { BotShareDetails, ShareChange, ShareMember } from '../../client/sharing/vocabulary.ts';
import { translate as say } from '../../platform/messages/activeCatalog.ts';
import { shareControlKindOf } from './control/shareControlKind.ts';
import { alertAudienceOf, publishAlertOf, resourcesAlertOf } from './interruption.ts';
import { createPendingIndicator } from './pendingIndicator.ts';
import { inviteExpiryOf, mergeInviteRows, type SendStatus } from './personal-access/inviteRows.ts';
import { peopleWithAccessOf } from './personal-access/peopleWithAccess.ts';
import { availableCandidatesOf, nameOfItem } from './picker/candidates.ts';
import { type PickerSection, pickerSearchSectionsOf, pickerSectionsOf } from './picker/sections.ts';
import { applyGeneralAccess, generalAccessOptionsOf, heldOptionsOf } from './team-access/accessOptions.ts';
import { mergeMemberRows, type PendingAdd } from './team-access/memberRows.ts';

const personOf = (userId: number, name: string) => ({ userId, name, email: '', avatarSrc: null });
const [ada, ines, rhys, tomas] = [
  personOf(1, 'Ada'),
  personOf(2, 'Ines'),
  personOf(3, 'Rhys'),
  personOf(4, 'Tomas'),
];
const memberOf = (person: typeof ada): ShareMember => ({ kind: 'person', person, role: 'collaborator' });
const organization = { name: 'Harbour Group', iconSrc: null };
const organizationRow: ShareMember = { kind: 'organization', organization, role: 'collaborator', roles: [] };

const detailsWith = (changes: Partial<BotShareDetails> = {}): BotShareDetails => ({
  owner: ada,
  viewer: ada,
  viewerRole: 'owner',
  members: [],
  generalAccess: { kind: 'invited' },
  everyone: { teamName: 'Studio', label: 'Studio', iconSrc: null },
  canShare: true,
  canInvite: true,
  hasAccessList: true,
  roles: ['manager', 'collaborator'],
  candidates: {
    people: [ada, ines, rhys, tomas],
    groups: [{ id: '9', name: 'Harbour design' }],
    teams: [{ teamId: 8, name: 'Harbour print', iconSrc: null }],
    organization,
  },
  organization,
  reach: { kind: 'private' },
  isIntroShown: false,
  slack: null,
  ...changes,
});

test.each([
  ['quick work shows nothing', 150, null],
  ['a pill that appeared stays for half a second', 250, [200, 700]],
  ['a pill that has stayed longer goes with the work', 2000, [200, 2000]],
])('pending indicator: %s', async (_, workMs, wanted) => {
  const clock = createManualClock();
  const indicator = createPendingIndicator(clock);
  const stop = indicator.armFor(true);
  const shownAt = [];
  for (let ms = 0; ms < 2500; ms += 50, await clock.advance(50)) {
    if (ms === workMs) {
      stop();
      indicator.armFor(false);
    }
    if (indicator.read().phase.kind === 'shown') shownAt.push(ms);
  }
  expect(shownAt.length > 0 ? [shownAt[0], shownAt.at(-1)! + 50] : null).toEqual(wanted);
});

describe('the picker', () => {
  const namesIn = (sections: PickerSection[]) => sections.map(({ items }) => items.map(nameOfItem).join());

  test('leaves out the owner, the viewer and people who are already listed', () => {
    const details = detailsWith({ viewer: ines, members: [memberOf(rhys), organizationRow] });
    const botTeam = { people: details.candidates.people };
    const candidates = availableCandidatesOf({ ...details.candidates, botTeam, selfUserId: 2 }, details);
    const sections = pickerSectionsOf(candidates, true);
    expect(namesIn(sections)).toEqual(['Harbour print', 'Harbour design', 'Tomas', 'Tomas']);
    expect(sections[2]).toMatchObject({ value: 'bot-team-people', self: ines, size: 2 });
    expect(candidates.organization).toBeNull();
  });

  test.each([
    ['', ['Harbour Group', 'Harbour print', 'Ada,Ines,Rhys,Tomas', 'Harbour design']],
    ['harb', ['Harbour Group', 'Harbour design', 'Harbour print']],
    ['tomsa', ['Tomas']],
  ])('finds for "%s"', (query, names) => {
    expect(namesIn(pickerSearchSectionsOf(detailsWith().candidates, query, 'en'))).toEqual(names);
  });
});

describe('the general access', () => {
  const optionsOf = (details: BotShareDetails, isDetailsPanel: boolean, pickedInvited = false) =>
    generalAccessOptionsOf(details, { isDetailsPanel, pickedInvited }, say);

  test('when sharing is turned off, access can still be narrowed', () => {
    const everyone = detailsWith({ generalAccess: { kind: 'everyone', role: 'collaborator' } });
    const { options, current } = optionsOf(everyone, true);
    const held = heldOptionsOf(options, current, 'Turned off').filter((option) => option.unavailableReason);
    expect(held.map(({ key }) => key)).toEqual(['organization']);
  });

  test('an option grants the default role, and only "Only you" drops the list', () => {
    const accessOf = (isPanel: boolean) =>
      optionsOf(detailsWith(), isPanel).options.map(({ access }) => access);
    expect(accessOf(false)).toEqual([
      { kind: 'invited' },
      { kind: 'everyone', role: 'collaborator' },
      { kind: 'organization', role: 'collaborator' },
    ]);
    expect(accessOf(true)).toEqual([
      { kind: 'invited', clearsList: true, clearsOrganization: true },
      { kind: 'invited', clearsOrganization: true },
      { kind: 'everyone', role: 'collaborator', clearsOrganization: true },
      { kind: 'organization', role: 'collaborator' },
    ]);
  });

  test('a manager isn’t offered "Only you"', () => {
    const { options } = optionsOf(detailsWith({ viewerRole: 'manager' }), true);
    expect(options.map(({ key }) => key)).not.toContain('only-you');
  });

  test('in the panel, each option is the current one while its change runs', () => {
    const details = detailsWith({ members: [memberOf(ines), organizationRow] });
    for (const { key, access } of optionsOf(details, true).options)
      expect(optionsOf(applyGeneralAccess(details, access), true).current.key).toBe(key);
  });
});

test('adds follow the listed members; a failed one stays, a finished one only while it is listed', () => {
  const adds = new Map<string, PendingAdd>([
    ['person:4', { member: memberOf(tomas), status: { kind: 'pending' } }],
    [
      'person:2',
      { member: memberOf({ ...ines, name: 'as picked' }), status: { kind: 'failed', reason: 'No' } },
    ],
    ['person:1', { member: memberOf(ada), status: { kind: 'done' } }],
    [
      'person:9',
      {
        member: memberOf(personOf(9, 'Taken off since')),
        status: { kind: 'failed', reason: 'No', isOnlyWhileListed: true },
      },
    ],
  ]);
  const rows = mergeMemberRows([ines, rhys].map(memberOf), adds);
  expect(rows.map(({ kind, member }) => `${kind} ${nameOfItem(member)}`)).toEqual([
    'listed Rhys',
    'added Tomas',
    'failed Ines',
  ]);
});

describe('the interruption', () => {
  const principal = { kind: 'person', userId: 2 } as const;
  test.each<[ShareChange, string | undefined]>([
    [{ kind: 'add', principal, role: 'collaborator' }, 'person'],
    [{ kind: 'create-link' }, 'team'],
    [{ kind: 'set-general-access', access: { kind: 'everyone', role: 'collaborator' } }, 'team'],
    [{ kind: 'set-general-access', access: { kind: 'organization', role: 'collaborator' } }, 'organization'],
    [{ kind: 'set-general-access', access: { kind: 'invited' } }, undefined],
    [{ kind: 'remove', principal }, undefined],
  ])('%j has the audience %s', (change, kind) => {
    expect(alertAudienceOf(change, detailsWith(), { kind: 'person', person: ines })?.kind).toBe(kind);
  });

  const rhysRow = { principal: { kind: 'user', userId: 3 } };
  test.each([
    ['the team is on its list', { teamRowOn: true, entries: [rhysRow] }, 'Everyone on Studio'],
    [
      'the organization is on its list',
      {
        teamRowOn: false,
        entries: [{ principal: { kind: 'organization' } }],
        crossTier: { organization: { name: 'Harbour Group', iconPhoto: null } },
      },
      'Harbour Group',
    ],
    ['nobody is on its list', { teamRowOn: false, entries: [] }, 'Everyone on Studio'],
    ['only others are on its list', { teamRowOn: false, entries: [rhysRow] }, 'Only people on its list'],
    ['its list couldn’t be read', undefined, 'Everyone on Studio'],
  ])('publishing asks about those who get the Bot: %s', (_, list, asked) => {
    const access = list && ({ creatorUserId: 1, ...list } as AgentAccess);
    const about = { bot: { id: 'a', serverId: 'a' }, audience: { kind: 'team', iconSrc: null } } as const;
    const alert = publishAlertOf(access, about, { bot: 'Wren', audience: 'Studio' }, say);
    expect(alert.description).toContain(asked);
  });

  test.each([true, false])(
    'sharing waits for a resource to become private (it does: %s)',
    async (hasLanded) => {
      const about = { bot: { id: 'a', serverId: 'a' }, audience: { kind: 'team', iconSrc: null } } as const;
      const alert = resourcesAlertOf(about, { bot: 'Wren', audience: '' }, say);
      if (alert.kind !== 'confirm' || alert.card?.kind !== 'bot-share-resources') throw new Error('no card');
      const write = Promise.withResolvers<boolean>();
      alert.card.onMakePrivate(write.promise);
      const confirming = alert.perform?.(null);
      write.resolve(hasLanded);
      expect(await confirming).toEqual(hasLanded ? null : expect.stringContaining('nothing was shared'));
    },
  );

  test('a resource that returns to the list during a press isn’t shared until the next press', async () => {
    const about = { bot: { id: 'a', serverId: 'a' }, audience: { kind: 'team', iconSrc: null } } as const;
    const alert = resourcesAlertOf(about, { bot: 'Wren', audience: '' }, say);
    if (alert.kind !== 'confirm' || alert.card?.kind !== 'bot-share-resources') throw new Error('no card');
    const refused = Promise.resolve(false);
    alert.card.onMakePrivate(refused);
    await refused;
    expect(await alert.perform?.(null)).toContain('nothing was shared');
    expect(await alert.perform?.(null)).toBeNull();
  });
});

test.each<[string, Partial<AgentRow>, boolean | 'unknown', string]>([
  ['an own Bot on the server', {}, false, 'invite'],
  ['a user with a team', {}, true, 'none'],
  ['teams that aren’t read yet', {}, 'unknown', 'pending'],
  ['the main Bot', { id: 'main' }, false, 'none'],
  ['somebody else’s Bot', { viewerIsOwner: false }, false, 'none'],
  ['a group chat', { isGroup: true }, false, 'none'],
])('for %s, the invite control is “$3”', (_, facts, hasTeam, kind) => {
  const agent = { ...blankRow('wren'), harness: SERVER_HARNESS, serverId: 'record', ...facts };
  expect(shareControlKindOf(agent, hasTeam, { kind: 'known', agentId: 'main' }).kind).toBe(kind);
});

describe('invites', () => {
  test('people with access: not the creator, the known ones first, and another address only where it differs', () => {
    const entryOf = (userId: number, invitedAsEmail = '') =>
      ({ principal: { kind: 'user', userId }, role: 'user', invitedAsEmail }) as const;
    const known = (userId: number, email: string) => ({ userId, email, name: '', avatarPhoto: null });
    const rows = peopleWithAccessOf({
      creatorUserId: 1,
      entries: [
        entryOf(1),
        entryOf(2),
        entryOf(3, 'Zoe@a.test'),
        entryOf(4, 'old@a.test'),
        entryOf(5, 'b@a.test'),
      ],
      personalBotPeople: [known(3, 'zoe@a.test'), known(4, 'Kim@a.test')],
    });
    expect(rows.map(({ person, invitedAsEmail }) => [person?.email, invitedAsEmail])).toEqual([
      ['b@a.test', undefined],
      ['Kim@a.test', 'old@a.test'],
      ['zoe@a.test', undefined],
      [undefined, undefined],
    ]);
  });

  test('an address has one row, and those without an invite come first', () => {
    const inviteOf = (email: string, createdAtMs: number) => ({
      email,
      createdAtMs,
      expiresAtMs: 0,
      lastSharedAtMs: 0,
    });
    const sends = new Map<string, SendStatus>([
      ['first', { kind: 'failed', reason: 'No' }],
      ['old', { kind: 'pending' }],
      ['second', { kind: 'pending' }],
    ]);
    const rows = mergeInviteRows([inviteOf('Old', 1), inviteOf('young', 2)], sends);
    expect(rows.map(({ email }) => email)).toEqual(['second', 'first', 'young', 'old']);
  });

  test.each([
    [-1, null],
    [HOUR_MS / 2, { unit: 'today' }],
    [3 * HOUR_MS, { unit: 'hours', count: 3 }],
    [20 * HOUR_MS, { unit: 'tomorrow' }],
    [14 * DAY_MS, { unit: 'days', count: 14 }],
  ])('with %i ms left at noon, the expiry is %j', (leftMs, expiry) => {
    const noonMs = new Date(2026, 5, 1, 12).getTime();
    expect(inviteExpiryOf(noonMs + leftMs, noonMs)).toEqual(expiry);
  });
});
