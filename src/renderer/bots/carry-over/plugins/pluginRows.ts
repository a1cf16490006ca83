import { pluginProposalOf, proposedItemsOf } from '../../../../card-formats/setupProposals.ts';
import { type SetupSlot, slotOf, type TeamSharedSetup } from '../../../../card-formats/teamSharedSetup.ts';
import type { BotPlugin } from '../../../../contracts/host/botContents.ts';
import type { EffectivePlugin } from '../../../../contracts/host/connectors.ts';

/** The user's own, from which the Bot proposes some. */
type Owned = readonly Pick<EffectivePlugin, 'pluginId' | 'name' | 'displayName'>[];
type Linked = readonly Pick<BotPlugin, 'pluginId' | 'isBotSkills'>[];

export interface PluginRow {
  pluginId: string;
  displayName: string;
  checked: boolean;
  done: boolean;
  picked: boolean;
  reason?: string;
}

/** A Bot names a plugin by its id, or by either of its names. */
const resolve = (pick: string, plugins: Owned) =>
  plugins.find(({ pluginId, name, displayName }) =>
    [pluginId, name, displayName].some((known) => known !== '' && known.toLowerCase() === pick.toLowerCase()),
  );

const isLinked = (linked: Linked, id: string) => linked.some(({ pluginId }) => pluginId === id);

export function pluginRowsOf(slot: SetupSlot, linked: Linked, owned: Owned): PluginRow[] {
  const { plugins, suggestions, reasons } = pluginProposalOf(slot);
  const rows = new Map<string, PluginRow>();
  for (const [position, pick] of [...plugins, ...suggestions].entries()) {
    const plugin = resolve(pick, owned);
    if (!plugin || rows.has(plugin.pluginId)) continue;
    const { pluginId, displayName } = plugin;
    const [picked, done, reason] = [position < plugins.length, isLinked(linked, pluginId), reasons.get(pick)];
    rows.set(pluginId, {
      pluginId,
      displayName,
      picked,
      done,
      checked: picked && !done,
      ...(reason && { reason }),
    });
  }
  return [...rows.values()];
}

/** Returns what is linked afterwards. */
export async function applyPlugins(
  change: { linked: Linked; added: readonly string[]; removed: readonly string[] },
  edit: (editLinked: (now: Linked) => { kind: 'plugin'; pluginId: string }[]) => Promise<{ plugins: Linked }>,
): Promise<Linked> {
  const { linked, added, removed } = change;
  if (added.length === 0 && removed.length === 0) return linked;
  const { plugins } = await edit((now) => {
    const kept = now.map(({ pluginId }) => pluginId).filter((id) => !removed.includes(id));
    return [...new Set([...kept, ...added])].map((pluginId) => ({ kind: 'plugin', pluginId }));
  });
  return plugins;
}

export function pluginResultOf(setup: TeamSharedSetup, linked: Linked, owned: Owned) {
  const gaps = proposedItemsOf(slotOf(setup, 'automations')).flatMap((routine) =>
    routine.plugins
      .flatMap((pick) => resolve(pick, owned) ?? [])
      .filter(({ pluginId }) => !isLinked(linked, pluginId))
      .map(({ displayName }) => ({ automationName: routine.name, pluginDisplayName: displayName })),
  );
  return { plugins: linked.filter(({ isBotSkills }) => !isBotSkills).length, gaps };
}
