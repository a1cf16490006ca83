import type { Cell } from '../../../foundation/resources/cell.ts';
import { isStringArray } from '../../../foundation/validate/records.ts';
import { withMember } from '../../../foundation/withMember.ts';
import { createSharedValue } from '../persistence/sharedValue.ts';
import type { SliceRegistry } from '../persistence/sliceRegistry.ts';
import { EMPTY_SHARE, ready, type ShareEntry, templateOfAgent, type TemplateState } from './templateState.ts';

const isEmpty = ({ saved, versions, deleted }: ShareEntry) => saved.size + versions.size === 0 && !deleted;

function withMarks(state: TemplateState, shareIds: readonly string[]): TemplateState {
  const shares = new Map<string, ShareEntry>();
  for (const shareId of new Set([...state.shares.keys(), ...shareIds])) {
    const known = state.shares.get(shareId) ?? EMPTY_SHARE;
    const otherMark = known.deleted === 'user-deleted' ? null : known.deleted;
    const share: ShareEntry = { ...known, deleted: shareIds.includes(shareId) ? 'user-deleted' : otherMark };
    if (!isEmpty(share)) shares.set(shareId, share);
  }
  const sourceAgents = new Map(state.sourceAgents);
  for (const agentId of sourceAgents.keys())
    if (shareIds.includes(templateOfAgent(state, agentId)?.shareId ?? ''))
      sourceAgents.set(agentId, ready(null));
  return { shares, sourceAgents };
}

/** What the user has deleted, kept across starts: such a card never offers its link, not even offline. */
export function createDeletedSet(registry: SliceRegistry, state: Cell<TemplateState>) {
  const { change, snapshots, dispose, ...deleted } = createSharedValue<readonly string[]>({
    registry,
    slice: 'deleted-templates',
    initial: [],
    parse: (stored) => (isStringArray(stored) ? stored : undefined),
  });
  const stop = snapshots.subscribe(() => state.update((old) => withMarks(old, snapshots.get())));
  return {
    ...deleted,
    dispose() {
      stop();
      dispose();
    },
    mark: (shareId: string, isDeleted: boolean) =>
      change((shareIds) => withMember(shareIds, shareId, isDeleted)),
  };
}
