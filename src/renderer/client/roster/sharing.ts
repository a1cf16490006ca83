import type { ResultOf } from '../../../contracts/host/mainEdge.ts';
import type { Cell } from '../../../foundation/resources/cell.ts';
import { changeRow } from './agentRow.ts';
import type { RosterContext, RowLayer } from './rosterContext.ts';
import type { TeamListing } from './teamList.ts';

/** A Bot on its way from the user to a team. */
export interface InPlaceShare {
  teamId: number;
  result: Promise<ResultOf<'shareOrvoBotAgentInPlace'>>;
}

export interface SharingWrites {
  /** Without a team, the Bot goes to the one that is selected when the host hears of it. */
  setAgentVisibility(
    id: string,
    visibility: 'team',
    teamId?: number,
  ): Promise<ResultOf<'setOrvoBotAgentVisibility'>>;
  /** Begins a share, unless one is running. */
  shareAgentInPlace(id: string, teamId: number): InPlaceShare;
  /** Follows a share that another window or an earlier run began. */
  joinAgentInPlaceShare(
    id: string,
    teamId: number,
  ): Promise<{ kind: 'joined'; share: InPlaceShare } | { kind: 'idle' }>;
  /**
   * Called before the host is asked to publish or unpublish. The function that it returns does nothing if the Bot's
   * visibility has changed since.
   */
  bindPublished(id: string): (published: boolean) => void;
  setAccessOwnerOnly(id: string, accessOwnerOnly: boolean): void;
}

export interface Sharing {
  writes: SharingWrites;
  layer: RowLayer;
  releaseListed(listing: TeamListing): void;
}

/** What the host has confirmed of a team Bot, until the team list says it too. */
interface Membership {
  published?: boolean | undefined;
  /** It was set on purpose, so a listing that says otherwise is behind. */
  holdsPublished?: boolean | undefined;
  isAccessGrantsOnly?: boolean | undefined;
  accessOwnerOnly?: boolean | undefined;
  /** The team's id. */
  sharedInPlace?: number | undefined;
}

export function createSharing(
  context: RosterContext,
  shares: Cell<ReadonlyMap<string, InPlaceShare>>,
): Sharing {
  const { desktop, scope } = context;
  const memberships = new Map<string, Membership>();
  const flips = new Map<string, number>();
  const isTeamBot = (id: string) => context.rowOf(id)?.visibility === 'team';

  const record = (id: string, membership: Membership) => {
    memberships.set(id, membership);
    context.publish();
    context.refreshTeamAgents();
  };
  const flip = (id: string, membership: Membership) => {
    flips.set(id, (flips.get(id) ?? 0) + 1);
    record(id, membership);
  };

  const track = (id: string, teamId: number, sharing: InPlaceShare['result']): InPlaceShare => {
    const finish = async () => {
      try {
        const result = await sharing;
        if (result.kind === 'shared' && memberships.get(id)?.sharedInPlace === undefined) {
          flip(id, {
            published: false,
            isAccessGrantsOnly: true,
            accessOwnerOnly: true,
            sharedInPlace: teamId,
          });
          context.refreshServerRoster();
        }
        return result;
      } finally {
        if (!scope.aborted) shares.update((all) => new Map([...all].filter(([other]) => other !== id)));
      }
    };
    const share = { teamId, result: finish() };
    shares.update((all) => new Map(all).set(id, share));
    return share;
  };

  const writes: SharingWrites = {
    async setAgentVisibility(id, visibility, teamId) {
      const outcome = await desktop.setOrvoBotAgentVisibility({ agentId: id, visibility, teamId });
      if (outcome.kind === 'updated')
        flip(id, {
          published: outcome.published,
          isAccessGrantsOnly: outcome.isAccessGrantsOnly || undefined,
        });
      return outcome;
    },
    shareAgentInPlace: (id, teamId) =>
      shares.get().get(id) ?? track(id, teamId, desktop.shareOrvoBotAgentInPlace({ agentId: id, teamId })),
    async joinAgentInPlaceShare(id, teamId) {
      if (!shares.get().has(id)) {
        if (isTeamBot(id)) return { kind: 'idle' };
        const { kind } = await desktop.readOrvoBotAgentInPlaceShare({ agentId: id });
        if (kind === 'idle' || scope.aborted) return { kind: 'idle' };
      }
      const share =
        shares.get().get(id) ?? track(id, teamId, desktop.awaitOrvoBotAgentInPlaceShare({ agentId: id }));
      return { kind: 'joined', share };
    },
    bindPublished(id) {
      const boundTo = flips.get(id);
      return (published) => {
        if (flips.get(id) === boundTo && isTeamBot(id))
          record(id, { ...memberships.get(id), published, holdsPublished: true });
      };
    },
    setAccessOwnerOnly(id, accessOwnerOnly) {
      if (isTeamBot(id)) record(id, { ...memberships.get(id), isAccessGrantsOnly: true, accessOwnerOnly });
    },
  };

  return {
    writes,
    layer(row) {
      const membership = memberships.get(row.id);
      if (!membership) return row;
      const {
        published,
        isAccessGrantsOnly,
        accessOwnerOnly: isAccessOwnerOnly,
        sharedInPlace: teamId,
      } = membership;
      return changeRow(row, { visibility: 'team', published, isAccessGrantsOnly, isAccessOwnerOnly, teamId });
    },
    releaseListed(listing) {
      for (const [id, { holdsPublished, published }] of memberships) {
        const listed = listing.get(id);
        if (listed?.visibility === 'team' && (!holdsPublished || listed.published === published))
          memberships.delete(id);
      }
    },
  };
}
