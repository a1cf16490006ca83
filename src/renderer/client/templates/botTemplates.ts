import type { templateMethods } from '../../../contracts/coordinator/methods/templates.ts';
import type { BotTemplate, TemplateVisibility } from '../../../foundation/model/bots/botTemplate.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { createTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import { withLostWriteCheck } from '../reads/withLostWriteCheck.ts';
import type { CoordinatorSource } from '../transport/source.ts';
import { createDeletedSet } from './deletedSet.ts';
import { createPresenceCheck } from './presenceCheck.ts';
import { createTeamSnapshot } from './teamSnapshot.ts';
import { createTemplateReads, TEMPLATES_AREA } from './templateReads.ts';
import {
  agentOfShare,
  bestCopyOf,
  EMPTY_SHARE,
  NO_TEMPLATES,
  ready,
  shareOf,
  type TemplateState,
  withoutAgents,
  withShare,
  withSource,
  withTemplateChange,
} from './templateState.ts';

interface BotTemplatesDeps extends Pick<ModuleDeps, 'registry' | 'session'> {
  source: Pick<CoordinatorSource, keyof typeof templateMethods>;
}

export type BotTemplatesStore = ReturnType<typeof createBotTemplatesStore>['store'];

/** The user's own templates: that of each Bot, their versions, and which are gone. */
export function createBotTemplatesStore({ source, registry, session }: BotTemplatesDeps) {
  const cell = createCell(NO_TEMPLATES, { name: 'bot-templates' });
  const reads = createTemplateReads(source, cell);
  const deletedSet = createDeletedSet(registry, cell);
  const presence = createPresenceCheck({
    state: cell,
    prefetchVersion: reads.prefetchVersion,
    onUndeleted: (shareId) => deletedSet.mark(shareId, false),
  });
  const team = createTeamSnapshot({
    registry,
    source,
    onTeamChanged: () => evictForSourceAgents([...cell.get().sourceAgents.keys()]),
  });

  /** The newest choice has to arrive last. */
  const visibilityChanges = createTaskQueue();

  function evictForSourceAgents(agentIds: readonly string[]): void {
    for (const agentId of agentIds) reads.dropSourceRead(agentId);
    cell.update((old) => withoutAgents(old, agentIds));
  }

  const listed = async (shareId: string) =>
    (await source.listBotTemplates()).find((one) => one.shareId === shareId);

  /** If the answer is lost, the list tells whether the template was changed. */
  async function applyTemplateChange(
    change: Promise<BotTemplate>,
    shareId: string,
    isAsWanted: (listed: BotTemplate) => boolean,
  ): Promise<void> {
    const scope = session.accountScope();
    const template = await withLostWriteCheck<BotTemplate | undefined>(
      change,
      () => listed(shareId),
      (found) => found !== undefined && isAsWanted(found),
      scope,
    );
    if (template && !scope.aborted) cell.update((old) => withTemplateChange(old, template));
  }

  /** Another computer may have changed who can open it. */
  async function rereadShare(shareId: string): Promise<void> {
    const template = await listed(shareId);
    if (template) cell.update((old) => withTemplateChange(old, template));
  }

  async function remove(template: BotTemplate): Promise<void> {
    const { shareId } = template;
    const scope = session.accountScope();
    const agentId = agentOfShare(cell.get(), template);
    await source.deleteBotTemplate({ shareId });
    if (scope.aborted) return;
    const { versions } = shareOf(cell.get(), shareId);
    const marked = withShare(cell.get(), shareId, {
      ...EMPTY_SHARE,
      versions,
      deleted: 'user-deleted',
      presenceVerified: true,
    });
    if (agentId !== undefined) reads.dropSourceRead(agentId);
    cell.set(agentId === undefined ? marked : withSource(marked, agentId, ready(null)));
    deletedSet.mark(shareId, true);
  }

  const forget = () => {
    reads.dropAll();
    presence.reset();
    cell.set(NO_TEMPLATES);
  };
  const checkAgain = () => reportOutcome(TEMPLATES_AREA, presence.run());
  const state: CellView<TemplateState> = cell;

  return {
    store: {
      state,
      exportPolicy: team.exportPolicy,
      loadExportPolicy: team.loadExportPolicy,
      loadTemplateForSourceAgent: reads.loadTemplateForSourceAgent,
      prefetchVersion: reads.prefetchVersion,
      verifyTemplatePresence: presence.verify,
      rereadShare,
      publish: (shareId: string, version: number) =>
        applyTemplateChange(
          source.publishBotTemplate({ shareId, version }),
          shareId,
          ({ activeVersion }) => activeVersion === version,
        ),
      setVisibility: (shareId: string, visibility: TemplateVisibility) =>
        visibilityChanges.run(() => {
          // If it was so before, the change is for a version that waits, which the list doesn't mention.
          const wasSo = bestCopyOf(cell.get(), shareId)?.visibility === visibility;
          return applyTemplateChange(
            source.setBotTemplateVisibility({ shareId, visibility }),
            shareId,
            (listed) => !wasSo && listed.visibility === visibility,
          );
        }),
      remove,
    },
    evictForSourceAgents,
    noteOpenTeam: team.noteOpenTeam,
    lifecycle: combineLifecycles(
      { reset: forget, dispose: forget, noteReconnect: checkAgain, noteWindowFocus: checkAgain },
      deletedSet,
      team,
    ),
  };
}
