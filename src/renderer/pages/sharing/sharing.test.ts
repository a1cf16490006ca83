import { expect, test } from 'vitest';
import type { CanvasShare, CanvasSharePrincipal } from '../../../contracts/host/pages.ts';
import { realClock } from '../../../foundation/clock.ts';
import {
  applyAudience,
  applyPeopleChange,
  type Audience,
  audienceOf,
  type PeopleChangeContext,
} from './applyPeopleChange.ts';
import { canvasShareAccessFor } from './canvasShareAccess.ts';
import type { PeopleChange } from './planAccess.ts';

const ann: CanvasSharePrincipal = { kind: 'user', userId: 1 };
const ben: CanvasSharePrincipal = { kind: 'user', userId: 2 };
const locator = { kind: 'store', storeId: 'store-a', canvasId: 'garden' } as const;

/** A page whose backend refuses changes based on an outdated state. */
function startPage(start: {
  visibility: CanvasShare['visibility'];
  principals?: CanvasSharePrincipal[];
  openToOrganization?: boolean;
}) {
  const page = { openToTeam: false, openToOrganization: false, version: 1, principals: [], ...start };
  const calls: string[] = [];
  const faults = { update: 0 };
  const accessNow = () => ({
    principals: page.principals,
    openToTeam: page.openToTeam,
    ...(page.openToOrganization && { openToOrganization: true as const }),
    expectedStateToken: `v${page.version}`,
    owningTeamId: 7,
  });
  const shareNow = (): CanvasShare => ({
    visibility: page.visibility,
    canShareToTeam: true,
    canSharePublic: true,
    pageUrl: null,
  });
  const { signal } = new AbortController();
  const access = canvasShareAccessFor(
    {
      accountScope: () => signal,
      clock: realClock,
      desktop: {
        getCanvasShareAccess: async () => ({ kind: 'ready', access: accessNow() }),
        async updateCanvasShareAccess({ expectedStateToken, principals, ...open }) {
          calls.push(`update ${expectedStateToken}`);
          if (faults.update-- > 0) throw new Error('lost');
          if (expectedStateToken !== `v${page.version}`) return { kind: 'changed', access: accessNow() };
          Object.assign(page, { principals, ...open, version: page.version + 1 });
          return { kind: 'updated', access: accessNow() };
        },
      },
    },
    locator,
  );
  const byTeammate = (change: Partial<typeof page>) =>
    Object.assign(page, change, { version: page.version + 1 });
  async function context(): Promise<PeopleChangeContext> {
    const current = (await access.refresh())!;
    return {
      access,
      current,
      share: shareNow(),
      readShare: async () => shareNow(),
      publish: () => {},
      async setVisibility({ visibility, openToTeam = true }) {
        calls.push(`${visibility} ${openToTeam}`);
        Object.assign(page, { visibility, openToTeam, version: page.version + 1 });
        return shareNow();
      },
    };
  }
  return { page, calls, faults, access, context, byTeammate };
}

test('adding somebody to a private page gives access to them alone', async () => {
  const { page, calls, context } = startPage({ visibility: 'private' });
  expect(await applyPeopleChange(await context(), { kind: 'add', principal: ann })).toBe('done');
  expect(page).toMatchObject({ visibility: 'team-view', openToTeam: false, principals: [ann] });
  expect(calls).toEqual(['team-view false', 'update v2']);
});

test.each<[string, (context: PeopleChangeContext) => Promise<unknown>, object]>([
  ['an addition', (seen) => applyPeopleChange(seen, { kind: 'add', principal: ann }), { principals: [ann] }],
  ['the whole team', (seen) => applyAudience(seen, 'team'), { openToTeam: true }],
])('retrying %s continues where the first try failed', async (_, change, expected) => {
  const { page, faults, context } = startPage({ visibility: 'private' });
  const seen = await context();
  faults.update = 1;
  await expect(change(seen)).rejects.toThrow('lost');
  expect(await change(seen)).toBe('done');
  expect(page).toMatchObject({ visibility: 'team-view', ...expected });
});

test.each<[string, CanvasShare['visibility'], PeopleChange | Audience]>([
  ['add to a shared page', 'team-view', { kind: 'add', principal: ben }],
  ['add to a private page', 'private', { kind: 'add', principal: ben }],
  ['open to the team', 'private', 'team'],
  ['open to all', 'team-view', 'public'],
])('a change that conflicts with a teammate’s isn’t made, and says so: %s', async (_, visibility, change) => {
  const { page, context, byTeammate } = startPage({ visibility });
  const seen = await context();
  byTeammate({ principals: [ann] });
  const outcome =
    typeof change === 'string' ? await applyAudience(seen, change) : await applyPeopleChange(seen, change);
  expect(outcome).toBe('changed');
  expect(page).toMatchObject({ visibility, openToTeam: false, principals: [ann] });
});

test('adding somebody doesn’t lock out those who were given access in the meantime', async () => {
  const { page, context, byTeammate } = startPage({ visibility: 'private' });
  const { share } = await context();
  byTeammate({ visibility: 'team-view', openToTeam: true });
  const seen = { ...(await context()), share };
  expect(await applyPeopleChange(seen, { kind: 'add', principal: ann })).toBe('changed');
  expect(page).toMatchObject({ openToTeam: true, principals: [] });
});

test.each([
  ['is read again', {}, 'done', [ann]],
  ['has changed meanwhile', { principals: [ben] }, 'changed', [ben]],
  ['holds the change, whose answer was lost', { principals: [ann] }, 'done', [ann]],
])('after an outage, adding to a list that %s ends “$2”', async (_, meanwhile, outcome, principals) => {
  const { page, access, context, byTeammate } = startPage({ visibility: 'team-view' });
  const seen = await context();
  access.resource.reset();
  byTeammate(meanwhile);
  expect(await applyPeopleChange(seen, { kind: 'add', principal: ann })).toBe(outcome);
  expect(page.principals).toEqual(principals);
});

test.each<[Audience, CanvasSharePrincipal[], object]>([
  ['listed', [], { visibility: 'private', openToTeam: false }],
  ['listed', [ann], { visibility: 'team-view', openToTeam: false, principals: [ann] }],
  ['team', [ann], { visibility: 'team-view', openToTeam: true, principals: [ann] }],
])('a public page is narrowed to “%s”, with %j on its list', async (audience, principals, expected) => {
  const { page, context } = startPage({ visibility: 'public', principals });
  expect(await applyAudience(await context(), audience)).toBe('done');
  expect(page).toMatchObject(expected);
});

test.each<[CanvasShare['visibility'], PeopleChange | Audience]>([
  ['team-view', 'listed'],
  ['public', 'team'],
  ['private', { kind: 'add', principal: ann }],
])('a %s page marked for the organization isn’t open to it after %j', async (visibility, change) => {
  const { page, context } = startPage({ visibility, principals: [ben], openToOrganization: true });
  const seen = await context();
  expect(audienceOf(seen.share, seen.current)).toBe(
    { 'team-view': 'team', public: 'public', private: 'listed' }[visibility],
  );
  const { setVisibility } = seen;
  seen.setVisibility = (to) => {
    expect(page.openToOrganization).toBe(false);
    return setVisibility(to);
  };
  const outcome =
    typeof change === 'string' ? await applyAudience(seen, change) : await applyPeopleChange(seen, change);
  expect(outcome).toBe('done');
  expect(page).toMatchObject({ openToOrganization: false, openToTeam: change === 'team' });
});

test('canvases with the same id in different stores have separate access lists', () => {
  const { signal } = new AbortController();
  const client = { accountScope: () => signal, clock: realClock, desktop: {} as never };
  const [own, other] = ['store-a', 'store-b'].map((storeId) =>
    canvasShareAccessFor(client, { ...locator, storeId }),
  );
  expect(other).not.toBe(own);
});

test('two changes made at once are sent one after the other, each based on the latest state', async () => {
  const { page, calls, access, context } = startPage({ visibility: 'team-view' });
  const seen = await context();
  const failing = access.update(() => {
    throw new Error('no plan');
  });
  const changes = [ann, ben].map((principal) => applyPeopleChange(seen, { kind: 'add', principal }));
  await expect(failing).rejects.toThrow('no plan');
  expect(await Promise.all(changes)).toEqual(['done', 'done']);
  expect([page.principals, calls]).toEqual([
    [ann, ben],
    ['update v1', 'update v2'],
  ]);
});
