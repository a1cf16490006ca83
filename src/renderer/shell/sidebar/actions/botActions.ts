import type { MessageId } from '../../../../foundation/messages/defineMessages.ts';
import { ClientError } from '../../../../foundation/resources/clientFailure.ts';
import { type AgentRow, isOwn } from '../../../client/roster/agentRow.ts';
import { mustAlwaysShow } from '../../../client/roster/teamFacts.ts';
import { failureCodes } from '../../../client/transport/failureCodes.ts';
import { writeClipboard } from '../../../platform/clipboard/writeClipboard.ts';
import { captureError } from '../../../platform/errorReports.ts';
import type { Point } from '../../../platform/ui-kit/menu/contextMenuAnchor.ts';
import { text } from './messages.ts';
import { reasonOf } from '../../../client/roster/writeFailures.ts';
import { type ActionDeps, nameOf } from './actionDeps.ts';
import { requestDelete } from './requestDelete.ts';

export type BotActions = ReturnType<typeof createBotActions>;

export const canDelete = (agent: AgentRow): boolean => isOwn(agent) && !mustAlwaysShow(agent);

/** What the sidebar does with Bots. The roster shows a write at once and takes a failed one back; these say why. */
export function createBotActions(deps: ActionDeps) {
  const { client, state, texts, showToast } = deps;
  const { roster, mainAgent, alert } = client;

  const telling = (failed: MessageId, work: Promise<unknown>): void =>
    void work.catch((error: unknown) => {
      if (!(error instanceof ClientError)) captureError(error, { area: 'sidebar' });
      showToast({ kind: 'error', text: texts.say(failed), ...reasonOf(error) });
    });

  async function renameAgentFromSidebar(agentId: string, name: string) {
    const agent = roster.agentNow(agentId);
    if (!agent) return;
    try {
      await roster.updateAgent(
        agentId,
        { name, description: agent.description },
        { whenUnreachable: 'resend' },
      );
    } catch (error) {
      if (error instanceof ClientError && error.failure.code === failureCodes.renameRefused) {
        const [title, confirmLabel] = [texts.say(text.renameRefused), texts.say(text.ok)];
        void alert.alert({ kind: 'notice', title, description: error.message, confirmLabel });
      } else if (roster.isProfileEditRolledBack(error))
        showToast({ kind: 'error', text: texts.say(text.notSaved), ...reasonOf(error) });
    }
  }

  const makeMain = (agentId: string) => telling(text.notMadeMain, mainAgent.setMainAgent(agentId));

  return {
    renameAgentFromSidebar,
    makeMain,
    create(kind: 'bot' | 'group' | 'chat') {
      if (kind === 'bot') client.launcher.requestCreateBot('teammate');
      else client.launcher.open({ isGroupMode: kind === 'group' });
    },
    /** What an action on this row applies to: all selected Bots, if it is one of them. */
    targetsOf(agentId: string | null): AgentRow[] {
      const { selectedIds } = state.snapshots.get();
      const ids = agentId === null || selectedIds.has(agentId) ? [...selectedIds] : [agentId];
      return ids.flatMap((id) => roster.agentNow(id) ?? []);
    },
    setUnread: (agentId: string, isUnread: boolean) =>
      telling(text.notSaved, roster.setAgentUnread(agentId, isUnread)),
    setHidden(agents: readonly AgentRow[], isHidden: boolean) {
      state.clearSelection();
      for (const { id } of agents) telling(text.notSaved, roster.setAgentHiddenFromSidebar(id, isHidden));
    },
    /** The Delete key gets here without a menu that could hold it back. */
    requestDelete(agents: readonly AgentRow[]) {
      const main = mainAgent.snapshots.get();
      if (main.kind === 'known' && agents.some(({ id }) => id === main.agentId))
        showToast({ kind: 'error', text: texts.say(text.mainStays) });
      else void requestDelete(agents.filter(canDelete), deps);
    },
    replaceMain(current: AgentRow, candidates: readonly AgentRow[]) {
      void alert.alert({
        kind: 'confirm',
        title: texts.say(text.replaceMain),
        description: texts.say(text.replaceMainDetail, { name: nameOf(current, deps) }),
        confirmLabel: texts.say(text.replace),
        choices: {
          label: texts.say(text.newMain),
          options: candidates.map((agent) => ({ value: agent.id, label: nameOf(agent, deps) })),
        },
        async perform(agentId) {
          if (agentId !== null) makeMain(agentId);
        },
      });
    },
    popOut: (agentId: string, at?: Point) =>
      telling(text.notOpened, client.desktopWindow.openChatPopout({ agentId, ...(at && { at }) })),
    copy: (value: string) =>
      telling(
        text.notCopied,
        writeClipboard(value).then(() => showToast({ kind: 'success', text: texts.say(text.copied) })),
      ),
  };
}
