import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { CanvasShare, CanvasShareAccess } from '../../../contracts/host/pages.ts';
import type { CanvasShareAccessEntry } from './canvasShareAccess.ts';
import { hasSamePeople, type PeopleChange, planAccess } from './planAccess.ts';

export interface PeopleChangeContext {
  access: Pick<CanvasShareAccessEntry, 'refresh' | 'update'>;
  /** What the user saw when they decided, and what their own change has made of it since: a retry goes on from there. */
  current: CanvasShareAccess;
  share: CanvasShare;
  setVisibility(
    change: Pick<ArgsOf<'setCanvasVisibility'>, 'visibility' | 'openToTeam'>,
  ): Promise<CanvasShare | null>;
  publish(share: CanvasShare | null): void;
}

/** `changed`: somebody else has changed the access since, so the user has to look at it first. */
export type ChangeOutcome = 'done' | 'changed';

class AccessUnavailableError extends Error {
  constructor() {
    super('Who may see the page couldn’t be read.');
    this.name = 'AccessUnavailableError';
  }
}

async function readFresh({ access }: PeopleChangeContext): Promise<CanvasShareAccess> {
  const fresh = await access.refresh();
  if (!fresh) throw new AccessUnavailableError();
  return fresh;
}

/**
 * Never opens the page to the whole team by the way. The call names no state that it was planned on, so that is compared
 * before and after: nobody gets in whom the user hasn't seen on the list, and nobody's change is undone unseen.
 */
async function changeVisibility(
  context: PeopleChangeContext,
  visibility: CanvasShare['visibility'],
): Promise<boolean> {
  const { current, share, setVisibility, publish } = context;
  if ((await readFresh(context)).expectedStateToken !== current.expectedStateToken) return false;
  const changed = await setVisibility({ visibility, openToTeam: false });
  context.share = changed ?? { ...share, visibility };
  publish(changed);
  const opened = await readFresh(context);
  if (!hasSamePeople(opened, current) || opened.openToTeam) return false;
  context.current = opened;
  return true;
}

export async function applyPeopleChange(
  context: PeopleChangeContext,
  change: PeopleChange,
): Promise<ChangeOutcome> {
  const { current, share } = context;
  const isPrivate = share.visibility === 'private';
  if (!planAccess(current, change) && !isPrivate) return 'done';
  const grants = change.kind === 'add' || (change.kind === 'open-to-team' && change.isOpen);
  if (isPrivate && grants && !(await changeVisibility(context, 'team-view'))) return 'changed';
  return updateAccess(context, change);
}

async function updateAccess(context: PeopleChangeContext, change: PeopleChange): Promise<ChangeOutcome> {
  const { access, current } = context;
  const update = () => access.update((newest) => planAccess(newest, change));
  let result = await update();
  if (result.kind === 'unavailable') {
    // A read that failed in an outage leaves the list unknown, and each further try would fail without a call.
    const fresh = await readFresh(context);
    if (!hasSamePeople(fresh, current) || fresh.openToTeam !== current.openToTeam) return 'changed';
    result = await update();
  }
  if (result.kind === 'unavailable') throw new AccessUnavailableError();
  return result.kind === 'changed' ? 'changed' : 'done';
}

export type Audience = 'listed' | 'team' | 'public';

export function audienceOf({ visibility }: CanvasShare, access: CanvasShareAccess | undefined): Audience {
  if (visibility === 'public') return 'public';
  // Without a list, a page that the team can see is open to all of it.
  return visibility === 'team-view' && (access?.openToTeam ?? true) ? 'team' : 'listed';
}

/** Changes who may see the page beyond those on its list. */
export async function applyAudience(
  context: PeopleChangeContext,
  audience: Audience,
): Promise<ChangeOutcome> {
  const { current, share } = context;
  if (audienceOf(share, current) === audience) return 'done';
  if (audience !== 'public' && share.visibility === 'team-view' && current.principals.length > 0)
    return applyPeopleChange(context, { kind: 'open-to-team', isOpen: audience === 'team' });

  const isForNobody = audience === 'listed' && current.principals.length === 0;
  const visibility = audience === 'public' ? 'public' : isForNobody ? 'private' : 'team-view';
  if (!(await changeVisibility(context, visibility))) return 'changed';
  return audience === 'team' ? updateAccess(context, { kind: 'open-to-team', isOpen: true }) : 'done';
}
