import { givenAnswerOf, proposedItemsOf } from '../../../card-formats/setupProposals.ts';
import { isSetupSlotAwaiting, type SetupAnswer } from '../../../card-formats/teamSharedSetup.ts';
import { skillKeyOf } from '../../../foundation/model/bots/skillNames.ts';
import type { CellView } from '../../../foundation/resources/cell.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { promotedCountOf } from './memories/saveMemories.ts';
import { type PluginRow, pluginRowsOf } from './plugins/pluginRows.ts';
import type { SlotCard } from './useSlotCard.ts';

const EMPTY = { status: 'empty' } as const;
const nothing: CellView<typeof EMPTY> = { get: () => EMPTY, subscribe: () => () => {} };

interface ShownAnswer extends SetupAnswer {
  /** Plugins have no positions, since each of the Bot's picks stands for one of the user's own. */
  plugins?: readonly Pick<PluginRow, 'pluginId' | 'displayName'>[];
}

/** What the Bot has of a step by now. The Bot was told once, and the user can have changed the step since. */
export function useShownAnswer({ kind, slot, agentId, draft, isReadOnly }: SlotCard): ShownAnswer {
  const { workflows, orvoBotPlugins, mcp } = useClient();
  const given = givenAnswerOf(slot);
  const isSettled = !isReadOnly && !isSetupSlotAwaiting(slot);
  const ofBot = (wanted: typeof kind) => isSettled && kind === wanted;
  const skills = shownValue(useStore(ofBot('skills') ? workflows.botSkills.snapshotsFor(agentId) : nothing));
  const linked = shownValue(useStore(ofBot('plugins') ? orvoBotPlugins.snapshotsFor(agentId) : nothing));
  const owned = shownValue(useStore(ofBot('plugins') ? mcp.effectivePluginsSnapshots : nothing));
  if (skills) {
    const installed = new Set(skills.map(({ name }) => skillKeyOf(name)));
    const positions = proposedItemsOf(slot).flatMap(({ name }, position) =>
      installed.has(skillKeyOf(name)) ? position : [],
    );
    return { count: positions.length, positions };
  }
  if (linked && owned) {
    const plugins = pluginRowsOf(slot, linked.plugins, owned.all).filter(({ done }) => done);
    return { count: plugins.length, positions: [], plugins };
  }
  // These steps only ever add to what the Bot has.
  const added = kind === 'memories' ? promotedCountOf(draft) : (draft.savedKeys?.length ?? 0);
  return { ...given, count: Math.max(given.count, added) };
}
