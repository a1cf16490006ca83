import { moveBeside } from '../drag/pinOrder.ts';
import { text } from '../sections/messages.ts';
import type { ActionDeps } from './actionDeps.ts';

export type SectionActions = ReturnType<typeof createSectionActions>;

export function createSectionActions({
  client: { sidebarSections, uiState, reports, alert },
  state,
  texts,
}: ActionDeps) {
  const { commands } = sidebarSections;
  /** A pinned Bot shows among the pins only, so it would seem not to have moved. */
  const release = (agentIds: readonly string[]) => {
    state.clearSelection();
    for (const id of agentIds) if (uiState.pinnedAgents.get().includes(id)) uiState.setPinnedAgent(id, false);
  };
  return {
    rename: commands.rename,
    /** The section is gone on all of the user's computers, and nothing brings it back. */
    async remove({ id, name }: { id: string; name: string }) {
      const isSure = await alert.alert({
        kind: 'confirm',
        title: texts.say(text.removeTitle, { name }),
        description: texts.say(text.removeDetail, {
          AGENTS_SECTION_NAME: texts.say(text.otherBots),
        }),
        confirmLabel: texts.say(text.remove),
        destructive: true,
      });
      if (isSure) commands.remove(id);
    },
    assign(agentIds: readonly string[], sectionId: string) {
      release(agentIds);
      commands.assignAgents(agentIds, sectionId);
    },
    /** The user names it in its header. */
    create(agentIds: readonly string[]) {
      release(agentIds);
      state.change({
        renaming: { kind: 'section', id: commands.create(texts.say(text.new), agentIds) },
      });
      reports.reportSidebarAction({ action: 'section_created', entrypoint: 'menu' });
    },
    /** Past the target: behind one that is below, before one that is above. */
    move(sectionId: string, targetId: string) {
      const ids = (sidebarSections.sections.get() ?? []).map(({ id }) => id);
      const [from, to] = [ids.indexOf(sectionId), ids.indexOf(targetId)];
      if (from < 0 || to < 0) return;
      const order = moveBeside(ids, sectionId, { id: targetId, side: from < to ? 'after' : 'before' });
      if (order) commands.reorder(order);
    },
  };
}
