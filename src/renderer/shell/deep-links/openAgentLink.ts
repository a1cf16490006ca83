import type { AppLink } from '../../../foundation/deeplink/appLinks.ts';
import { botLabel } from '../../../foundation/model/bots/agentDisplayName.ts';
import { THREADS_GATE } from '../../client/activity/threadMarks.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { focusAgent, type LinkContext, reportRejection, watchSelection } from './linkContext.ts';
import { text } from './messages.ts';

export type AgentLinkOutcome = 'superseded' | 'held' | 'not-found' | 'added' | 'declined' | 'found';

export const isReached = (outcome: AgentLinkOutcome): boolean => outcome === 'found' || outcome === 'added';

/** Finds the Bot that a link names, or tells the user why not. It doesn't open the chat. */
export async function openAgentDeepLink(
  agentId: string,
  context: LinkContext,
  onMissing?: () => void,
): Promise<AgentLinkOutcome> {
  const {
    client: { roster, desktop, alert },
    texts: { say },
  } = context;
  const hasMovedOn = watchSelection(context);
  const answer = await roster.findAgent(agentId);
  if (answer.kind === 'account-changed' || (!onMissing && hasMovedOn())) return 'superseded';
  if (answer.kind === 'found')
    return isYetToAdd(answer.agent) ? offerTeamBot(answer.agent, context) : 'found';
  if (onMissing) {
    onMissing();
    return 'held';
  }

  const isForbidden = (await desktop.getOrvoBotAgentLinkAccess({ agentId })) === 'no_access';
  if (hasMovedOn()) return 'superseded';
  reportRejection(isForbidden ? 'agent-no-access' : 'agent-not-in-roster');
  await alert.alert({
    kind: 'notice',
    title: say(isForbidden ? text.noAccess : text.notInRoster),
    description: say(isForbidden ? text.noAccessDetail : text.notInRosterDetail),
  });
  return 'not-found';
}

const isYetToAdd = (agent: AgentRow) => agent.viewerIsOwner === false && agent.isHiddenFromSidebar === true;

async function offerTeamBot(
  agent: AgentRow,
  { client, texts, isFromOutside }: LinkContext,
): Promise<AgentLinkOutcome> {
  const isAccepted = await client.alert.alertWhenFree({
    kind: 'confirm',
    title: texts.say(text.addTeamBot, { name: botLabel(agent, texts) }),
    description: agent.publicDescription?.trim() || texts.say(text.addTeamBotDetail),
    confirmLabel: texts.say(text.add),
    // The link has just raised this window, perhaps under a key or a click that was meant for another.
    initialFocus: isFromOutside ? 'cancel' : 'confirm',
    isUnasked: isFromOutside === true,
    card: { kind: 'team-agent', agent },
    perform() {
      client.launcher.noteTeamBotAdded(agent.id);
      return client.roster.setAgentHiddenFromSidebar(agent.id, false);
    },
  });
  return isAccepted ? 'added' : 'declined';
}

export async function openThreadDeepLink(thread: { agentId: string; taskId: string }, context: LinkContext) {
  const hasMovedOn = watchSelection(context);
  const { experiments } = context.client;
  await experiments.whenFirstSnapshot();
  if (hasMovedOn()) return 'superseded';
  if (!experiments.isGateOn(THREADS_GATE)) return 'gated';
  const outcome = await openAgentDeepLink(thread.agentId, context);
  if (!isReached(outcome)) return outcome;
  focusAgent(context, { id: thread.agentId });
  context.shell.openThread(thread);
  return 'opened';
}

/** Offers a prompt; it is never sent, and never takes the place of the user's own words. */
export async function openPromptDeepLink(
  link: { agentId?: string | undefined; text: string },
  context: LinkContext,
) {
  const hasMovedOn = watchSelection(context);
  const id = link.agentId ?? (await readMainAgentId(context));
  if (hasMovedOn()) return 'superseded';
  if (id === null) {
    reportRejection('no-main-agent');
    return 'no-main-agent';
  }
  const outcome = await openAgentDeepLink(id, context);
  if (!isReached(outcome)) return outcome;
  const hasDraft = context.client.drafts.hasUnsentDraft(id);
  const { isFromOutside = false } = context;
  focusAgent(context, hasDraft ? { id } : { id, prompt: link.text, isFromOutside });
  return hasDraft ? 'kept-draft' : 'prefilled';
}

async function readMainAgentId({ client: { mainAgent, source } }: LinkContext): Promise<string | null> {
  const pointer = mainAgent.snapshots.get();
  return (pointer.kind === 'known' ? pointer : await source.getMainAgent({})).agentId;
}

/** A link without a Bot means the one that is open. */
export async function openSidebarDeepLink(
  link: Extract<AppLink, { route: 'sidebar' }>,
  context: LinkContext,
) {
  const agentId = link.agent ?? context.client.selection.readCurrentAgentId();
  if (agentId === null || !isReached(await openAgentDeepLink(agentId, context))) return;
  // The pane turns to the Bot by itself, and leaves its open thread in place.
  context.dismissStage();
  context.shell.openPane?.({
    agentId,
    overviewTab: link.tab,
    automationId: link.automation,
    target: link.target,
  });
}
