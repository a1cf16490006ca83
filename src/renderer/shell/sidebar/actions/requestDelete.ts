import { listStylesOf } from '../../../../foundation/model/bots/listStyles.ts';
import type { AgentRow } from '../../../client/roster/agentRow.ts';
import { text } from '../messages.ts';
import { reasonOf } from '../../../client/roster/writeFailures.ts';
import { type ActionDeps, nameOf } from './actionDeps.ts';

const MOST_NAMES = 5;

function namesOf(agents: readonly AgentRow[], deps: ActionDeps): string {
  const { texts } = deps;
  const names = agents.slice(0, MOST_NAMES).map((agent) => nameOf(agent, deps));
  if (agents.length > MOST_NAMES) names.push(texts.say(text.others, { count: agents.length - MOST_NAMES }));
  return listStylesOf(texts.locale).primary.join(names);
}

/** Says what will go, deletes it if the user agrees, and names the Bots that have come back. */
export async function requestDelete(agents: readonly AgentRow[], deps: ActionDeps): Promise<void> {
  const { client, state, texts } = deps;
  const [first] = agents;
  if (!first) return;
  const names = namesOf(agents, deps);
  const question =
    agents.length === 1
      ? {
          title: texts.say(text.deleteOne, { name: names }),
          description: texts.say(first.isGroup ? text.deleteGroupDetail : text.deleteBotDetail),
        }
      : {
          title: texts.say(text.deleteMany, { count: agents.length }),
          description: texts.say(text.deleteManyDetail, { names }),
        };
  const isAgreed = await client.alert.alert({
    kind: 'confirm',
    ...question,
    confirmLabel: texts.say(text.delete),
    destructive: true,
    initialFocus: 'cancel',
  });
  if (!isAgreed) return;

  const tellKept = (kept: readonly AgentRow[], description: string) =>
    void client.alert.alertWhenFree({
      kind: 'notice',
      title: texts.say(text.notDeleted, { names: namesOf(kept, deps) }),
      description,
      confirmLabel: texts.say(text.ok),
    });
  state.clearSelection();
  try {
    const { refusedAgentIds = [], failedAgentIds = [] } = await client.roster.deleteAgents(
      agents.map(({ id }) => id),
    );
    const kept = agents.filter(({ id }) => refusedAgentIds.includes(id) || failedAgentIds.includes(id));
    if (kept.length > 0)
      tellKept(kept, texts.say(refusedAgentIds.length > 0 ? text.deleteRefused : text.deleteFailed));
  } catch (error) {
    tellKept(agents, reasonOf(error).description ?? texts.say(text.deleteFailed));
  }
}
