import type { Reaction } from '../../../client/reactions/entryReactions.ts';
import type { Reactor } from '../../../client/reactions/reactionState.ts';
import type { MessageAuthorAttribution } from '../../rows/authorship.ts';

export interface ReactionSummary {
  emoji: string;
  count: number;
  isMine: boolean;
  reactors: { id: string; name?: string; isMine: boolean }[];
}

type Viewer = MessageAuthorAttribution | undefined;

/** Stands for the Bot's owner, whoever is looking. */
export const OWNER_REACTOR_ID = 'me';

export function reactorOf(viewer: Viewer): Reactor {
  const by = !viewer || viewer.viewerIsOwner ? OWNER_REACTOR_ID : viewer.viewerAuthId;
  return { by, isMine: (id) => id === by || id === viewer?.viewerAuthId };
}

/** One item for each emoji, in the order in which they first came. */
export function aggregateReactions(reactions: readonly Reaction[], viewer: Viewer): ReactionSummary[] {
  return Array.from(
    Map.groupBy(reactions, ({ emoji }) => emoji),
    ([emoji, records]) => {
      const reactors = Array.from(
        Map.groupBy(records, ({ by }) => by),
        ([id, [first]]) => ({ id, name: first?.name, isMine: reactorOf(viewer).isMine(id) }),
      );
      return { emoji, count: records.length, isMine: reactors.some(({ isMine }) => isMine), reactors };
    },
  );
}
