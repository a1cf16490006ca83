import { beforeEach, expect, test } from 'vitest';
import {
  type AccountScope,
  accountScopeOfPrincipal,
} from '../../../foundation/model/accounts/accountScope.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import type { AuthStatus } from '../../../contracts/host/authStatus.ts';
import type { SelectedTeamSnapshot } from '../auth/credentials/selectedTeam.ts';
import { createSelectedTeamPush } from './pushSelectedTeam.ts';
import type { SelectedTeamPorts } from './selectedTeamPorts.ts';
import type { Team } from './teamResolution.ts';
import { wireSelectedTeam } from './wireSelectedTeam.ts';

const scopeOf = (principal: string) => accountScopeOfPrincipal({ principal });
const signedIn = (authId: string): AuthStatus => ({ kind: 'logged-in', authId, profileReady: true });
const [red, blue, closed] = [
  { id: 1, name: 'Red' },
  { id: 2, name: 'Blue' },
  { id: 3, name: 'Closed' },
];

/** What the sign-in stores, the backend knows and the box holds. */
const world = {
  active: 'ada',
  stored: new Map<AccountScope, number>(),
  memberships: [] as Team[],
  box: null as number | null,
  gate: 'off' as 'on' | 'off' | 'unread',
  isDown: false,
};
let heard: string[];
const clock = createManualClock();

function open(changes: Partial<SelectedTeamPorts> = {}) {
  return wireSelectedTeam(
    {
      readAccountScope: async () => scopeOf(world.active),
      readSelectedTeamId: async (scope) =>
        scope === scopeOf(world.active) ? world.stored.get(scope) : undefined,
      async writeSelectedTeamId(teamId, scope) {
        if (scope !== scopeOf(world.active)) return { kind: 'superseded' };
        if (teamId === undefined) world.stored.delete(scope);
        else world.stored.set(scope, teamId);
        return { kind: 'updated' };
      },
      async fetchMemberships() {
        if (world.isDown) throw new Error('down');
        return world.memberships;
      },
      readTeamAccess: async ({ teamId }) => teamId !== closed.id,
      readScopeGateOn: () => world.gate,
      exposeScopeGate: () => void heard.push('gate exposed'),
      async resyncHostMirror({ teamId }) {
        world.box = teamId;
        return true;
      },
      async reloadAccount() {},
      onChange({ selectedTeamId, fallback, kept }) {
        const notice = fallback ? `, ${fallback.fromTeamName} to ${fallback.toTeam?.name}` : '';
        heard.push(`${selectedTeamId}${kept ? ' kept' : ''}${notice}`);
      },
      onProblem: (leg) => void heard.push(`problem ${leg}`),
      onResolved() {},
      ...changes,
    },
    { clock },
  );
}

beforeEach(() => {
  heard = [];
  Object.assign(world, {
    active: 'ada',
    stored: new Map(),
    memberships: [],
    box: null,
    gate: 'off',
    isDown: false,
  });
});

test.each([
  ['the stored team', red.id, [red, blue], 'off', ['1 kept'], 1],
  ['no team where there is none', undefined, [], 'off', ['null kept'], null],
  ['no team, though there are some', undefined, [red, blue], 'unread', ['null kept'], null],
  ['the first open team', undefined, [closed, red, blue], 'on', ['gate exposed', '1'], 1],
  ['another team in place of a lost one', 9, [closed, blue], 'off', ['2, null to Blue'], 2],
  ['no team for a lost one, where none is open', 9, [closed], 'off', ['null, null to undefined'], null],
] as const)('a sign-in selects %s', async (_, stored, memberships, gate, expected, teamId) => {
  Object.assign(world, { memberships, gate });
  if (stored !== undefined) world.stored.set(scopeOf('ada'), stored);
  const teams = open();
  teams.noteTeamSelectionAuthStatus(signedIn('ada'));
  await teams.awaitTeamSelectionIdle();
  expect(heard).toEqual(expected);
  expect([world.box, world.stored.get(scopeOf('ada')) ?? null]).toEqual([teamId, teamId]);

  heard = [];
  const { fallback } = await teams.getSelectedTeam();
  if (fallback) teams.acknowledgeFallback(fallback);
  teams.noteTeamSelectionAuthStatus(signedIn('ada'));
  await teams.awaitTeamSelectionIdle();
  expect(heard.filter((line) => line !== 'gate exposed')).toEqual([]);
});

test('the next account never sees the last one’s team', async () => {
  world.memberships = [red, blue];
  world.stored.set(scopeOf('ada'), red.id).set(scopeOf('bob'), blue.id);
  const slow = Promise.withResolvers<Team[]>();
  const teams = open({
    fetchMemberships: async ({ slot }) => (slot === 'cleo' ? slow.promise : world.memberships),
  });
  teams.noteTeamSelectionAuthStatus(signedIn('ada'));
  await teams.awaitTeamSelectionIdle();

  // A sign-in that is given up again changes nothing.
  teams.noteTeamSelectionAuthStatus({ kind: 'logging-in' });
  expect([world.box, await teams.getSelectedTeam()]).toEqual([1, { selectedTeamId: 1, fallback: null }]);

  world.active = 'cleo';
  teams.noteTeamSelectionAuthStatus(signedIn('cleo'));
  expect([world.box, heard.at(-1)]).toEqual([null, 'null']);
  const picking = teams.selectTeam(red.id);
  world.active = 'bob';
  teams.noteTeamSelectionAuthStatus(signedIn('bob'));
  await expect(picking).rejects.toMatchObject({ reason: 'departed' });
  slow.resolve([red]);
  await teams.awaitTeamSelectionIdle();
  expect([world.box, heard]).toEqual([2, ['1 kept', 'null', '2 kept']]);

  teams.noteTeamSelectionAuthStatus({ kind: 'logged-out' });
  expect([world.box, heard.at(-1)]).toEqual([null, 'null']);
  expect(await teams.getSelectedTeam()).toEqual({ selectedTeamId: null, fallback: null });
});

test('the user picks a team', async () => {
  world.memberships = [red, blue, closed];
  world.stored.set(scopeOf('ada'), red.id);
  const teams = open();
  teams.noteTeamSelectionAuthStatus(signedIn('ada'));
  await teams.awaitTeamSelectionIdle();

  const picks = [blue.id, red.id, blue.id].map((id) => teams.selectTeam(id).catch(({ reason }) => reason));
  expect(await Promise.all(picks)).toEqual(['superseded', 'superseded', undefined]);
  expect(heard).toEqual(['1 kept', '2']);
  await expect(teams.selectTeam(9)).rejects.toMatchObject({ reason: 'not-a-member' });
  await expect(teams.selectTeam(closed.id)).rejects.toMatchObject({ reason: 'closed' });
  await teams.awaitTeamSelectionIdle();
  expect([world.box, world.stored.get(scopeOf('ada'))]).toEqual([2, 2]);
});

test('a team can be picked while the teams are being read for something else', async () => {
  world.memberships = [red, blue];
  world.stored.set(scopeOf('ada'), red.id);
  const teams = open();
  teams.noteTeamSelectionAuthStatus(signedIn('ada'));
  await teams.selectTeam(blue.id);
  await teams.awaitTeamSelectionIdle();
  const dropped = teams.selectTeam(red.id);
  const picked = teams.selectTeam(blue.id);
  await expect(dropped).rejects.toMatchObject({ reason: 'superseded' });
  await picked;
  expect([world.stored.get(scopeOf('ada')), heard]).toEqual([blue.id, ['1 kept', '2']]);
});

test('a team can be picked even if the box never answers', async () => {
  world.memberships = [red, blue];
  world.stored.set(scopeOf('ada'), red.id);
  const teams = open({ resyncHostMirror: () => new Promise(() => {}) });
  teams.noteTeamSelectionAuthStatus(signedIn('ada'));
  await clock.advance(0);
  const picked = teams.selectTeam(blue.id);
  await clock.advance(15_000);
  await picked;
  await clock.advance(15_000);
  await teams.awaitTeamSelectionIdle();
});

test('while the backend is down the stored team holds, and is checked once it answers', async () => {
  world.isDown = true;
  world.stored.set(scopeOf('ada'), red.id);
  world.memberships = [blue];
  const teams = open();
  teams.noteTeamSelectionAuthStatus(signedIn('ada'));
  await teams.awaitTeamSelectionIdle();
  expect(await teams.getSelectedTeam()).toEqual({ selectedTeamId: 1, fallback: null });
  await clock.advance(60_000);
  world.isDown = false;
  await clock.advance(5 * 60_000);
  await teams.awaitTeamSelectionIdle();
  expect(await teams.getSelectedTeam()).toMatchObject({ selectedTeamId: 2, fallback: { fromTeamId: 1 } });
  expect(clock.pendingMs()).toEqual([]);
});

test('the box hears of the newest team alone', async () => {
  const pushed: unknown[] = [];
  const push = createSelectedTeamPush(async (change, fence) => {
    if (fence?.isCurrent?.() === false) return null;
    pushed.push(change.selectedTeam);
    return change;
  });
  const auth = (snapshot: SelectedTeamSnapshot) => ({ getSelectedTeamSnapshot: async () => snapshot });
  const accountScope = scopeOf('ada');
  const outcomes = await Promise.all([
    push(auth({ kind: 'replace', teamId: 1, accountScope })),
    push(auth({ kind: 'replace', teamId: 2, accountScope })),
  ]);
  expect(outcomes).toEqual(['push-skipped', 'pushed']);
  expect(await push(auth({ kind: 'keep' }))).toBe('push-skipped');
  expect(await push(auth({ kind: 'clear' }))).toBe('pushed');
  expect(pushed).toEqual([{ teamId: 2, accountScope }, null]);
});
