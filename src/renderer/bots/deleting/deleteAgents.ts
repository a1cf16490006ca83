import { joinPhrasePieces } from '../../../foundation/messages/joinPhrasePieces.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { type BotAccess, isAccessShared } from '../../../foundation/model/bots/botSharing.ts';
import { listStylesOf } from '../../../foundation/model/bots/listStyles.ts';
import type { AlertRequest, AlertStore } from '../../client/notices/alert.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import type { DeletionWrites } from '../../client/roster/deletion.ts';
import { reasonOf } from '../../client/roster/writeFailures.ts';
import { text } from './messages.ts';

type Agents = readonly AgentRow[];

export interface DeleteAgentsFlow extends DeletionWrites {
  /** The Bots to delete, with the names that the user knows them by. */
  agents: Agents;
  texts: Texts;
  alert: Pick<AlertStore, 'alert' | 'alertWhenFree'>;
  readFreshAccess(serverId: string): Promise<BotAccess>;
  isSameAccount(): boolean;
}

const MOST_NAMES = 5;

function namesOf(agents: Agents, { say, locale }: Texts): string {
  const names = agents.slice(0, MOST_NAMES).map(({ name }) => name);
  if (agents.length > MOST_NAMES) names.push(say(text.others, { count: agents.length - MOST_NAMES }));
  return listStylesOf(locale).primary.join(names);
}

/** Access that can't be read counts as shared: better a warning too many. */
async function includesSharedBot({ agents, readFreshAccess }: DeleteAgentsFlow): Promise<boolean> {
  const bots = agents.filter(({ isGroup }) => !isGroup);
  if (bots.some(({ sharedWithOthers }) => sharedWithOthers)) return true;
  const unknown = bots.filter(({ visibility }) => visibility === 'team');
  const answers = await Promise.all(
    unknown.map(
      async ({ serverId }) => !serverId || readFreshAccess(serverId).then(isAccessShared, () => true),
    ),
  );
  return answers.includes(true);
}

function confirmationOf(agents: Agents, isShared: boolean, texts: Texts): AlertRequest {
  const { say } = texts;
  const names = namesOf(agents, texts);
  const isOne = agents.length === 1;
  const areGroups = agents.every(({ isGroup }) => isGroup);
  const [one, several] = areGroups
    ? [text.groupGoes, text.groupsGo]
    : isShared
      ? [text.sharedBotGoes, text.sharedBotsGo]
      : [text.botGoes, text.botsGo];
  const notes = [
    agents.some(({ isMessagingGroupBot }) => isMessagingGroupBot) && say(text.leavesMessagingGroup),
    agents.some(({ teamsConnected }) => teamsConnected) &&
      say(isOne ? text.leavesTeams : text.severalLeaveTeams),
  ].filter(Boolean);
  return {
    kind: 'confirm',
    title: isOne
      ? say(text.deleteOne, { 0: names })
      : say(areGroups ? text.deleteGroups : text.deleteBots, { 0: agents.length }),
    description: isOne ? say(one) : say(several, { names }),
    ...(notes.length > 0 && { footnote: joinPhrasePieces(texts.locale, notes) }),
    confirmLabel: say(text.delete),
    cancelLabel: say(text.cancel),
    destructive: true,
    initialFocus: 'cancel',
  };
}

/** Says what will go, deletes it if the user agrees, and names the Bots that have come back. */
export async function runDeleteAgentsFlow(flow: DeleteAgentsFlow): Promise<void> {
  const { agents, alert, texts } = flow;
  if (agents.length === 0) return;
  const isShared = await includesSharedBot(flow);
  if (!flow.isSameAccount()) return;
  if (!(await alert.alert(confirmationOf(agents, isShared, texts))) || !flow.isSameAccount()) return;

  const tellKept = (ids: readonly string[], description: string) => {
    const kept = agents.filter(({ id }) => ids.includes(id));
    if (kept.length === 0 || !flow.isSameAccount()) return;
    const title = texts.say(text.notDeleted, { names: namesOf(kept, texts) });
    void alert.alertWhenFree({ kind: 'notice', title, description, confirmLabel: texts.say(text.ok) });
  };
  const ids = agents.map(({ id }) => id);
  try {
    const { refusedAgentIds = [], failedAgentIds = [] } = await flow.deleteAgents(ids);
    tellKept(refusedAgentIds, texts.say(text.refused));
    tellKept(failedAgentIds, texts.say(text.failed));
  } catch (error) {
    tellKept(ids, reasonOf(error).description ?? texts.say(text.failed));
  }
}
