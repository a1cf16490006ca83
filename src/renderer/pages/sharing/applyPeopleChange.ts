import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { CanvasShare, CanvasShareAccess } from '../../../contracts/host/pages.ts';
import type { CanvasShareAccessEntry } from './canvasShareAccess.ts';
import { hasSamePeople, type PeopleChange, planAccess } from './planAccess.ts';

export interface PeopleChangeContext {
  access: Pick<CanvasShareAccessEntry, 'refresh' | 'update'>;
  /**
   * The access as the user saw it when they decided, and then as their own change has left it. A retry goes on from
   * there.
   */
  current: CanvasShareAccess;
  share: CanvasShare;
  /** Null once the page isn't the user's to share any more. */
  readShare(): Promise<CanvasShare | null>;
  setVisibility(
    change: Pick<ArgsOf<'setCanvasVisibility'>, 'visibility' | 'openToTeam'>,
  ): Promise<CanvasShare | null>;
  publish(share: CanvasShare): void;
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
 * The list and the visibility are read separately, so the list may be the newest while the visibility is long out of
 * date.
 */
const hasSeenVisibility = async ({ readShare, share }: PeopleChangeContext): Promise<boolean> =>
  (await readShare())?.visibility === share.visibility;

/**
 * Never opens the page to the whole team as a side effect. The call can't name the state that it was planned on, so the
 * state is compared before and after. Nobody gets in whom the user hasn't seen on the list, and nobody's change is
 * undone unseen.
 */
async function changeVisibility(
  context: PeopleChangeContext,
  visibility: CanvasShare['visibility'],
): Promise<boolean> {
  const { current, share, readShare, setVisibility, publish } = context;
  let newest = await readShare();
  // An earlier try may have arrived, though its answer was lost.
  if (newest?.visibility !== visibility) {
    if (newest?.visibility !== share.visibility) return false;
    if ((await readFresh(context)).expectedStateToken !== current.expectedStateToken) return false;
    if (visibility === 'team-view' && current.openToOrganization) {
      // `openToOrganization` is left over, and would let the whole organization in from now on.
      if ((await updateAccess(context, { kind: 'open-to-team', isOpen: false })) !== 'done') return false;
      context.current = await readFresh(context);
    }
    newest = (await setVisibility({ visibility, openToTeam: false })) ?? { ...share, visibility };
  }
  publish(newest);
  const opened = await readFresh(context);
  const isOpen = opened.openToTeam || (visibility === 'team-view' && opened.openToOrganization);
  if (!hasSamePeople(opened, current) || isOpen) return false;
  Object.assign(context, { share: newest, current: opened });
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
  const isReady =
    isPrivate && grants ? await changeVisibility(context, 'team-view') : await hasSeenVisibility(context);
  return isReady ? updateAccess(context, change) : 'changed';
}

async function updateAccess(context: PeopleChangeContext, change: PeopleChange): Promise<ChangeOutcome> {
  const { access, current } = context;
  const update = () => access.update((newest) => planAccess(newest, change));
  /** The user's own change counts as done, also when its answer was lost. */
  const isDone = (newest: CanvasShareAccess) => planAccess(newest, change) === null;
  let result = await update();
  if (result.kind === 'unavailable') {
    // A read that failed in an outage leaves the list unknown, and each further try would fail without a call.
    const fresh = await readFresh(context);
    if (isDone(fresh)) return 'done';
    const isAsSeen = hasSamePeople(fresh, current) && fresh.openToTeam === current.openToTeam;
    if (!isAsSeen || !(await hasSeenVisibility(context))) return 'changed';
    result = await update();
  }
  if (result.kind === 'unavailable') throw new AccessUnavailableError();
  return result.kind === 'changed' && !isDone(result.access) ? 'changed' : 'done';
}

export type Audience = 'listed' | 'team' | 'public';

export function audienceOf({ visibility }: CanvasShare, access: CanvasShareAccess | undefined): Audience {
  if (visibility === 'public') return 'public';
  // Without a list, a page that the team can see is open to all of it.
  const isOpen = !access || access.openToTeam || access.openToOrganization === true;
  return visibility === 'team-view' && isOpen ? 'team' : 'listed';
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
