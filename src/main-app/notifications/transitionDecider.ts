import type { AgentStatusSummary } from './agentSummary.ts';
import { type AgentTransition, transitionBetween } from './agentTransitions.ts';

/** What the user is looking at. */
export interface Focus {
  /** Id of the Bot in the app's window that has the focus; null when none has. */
  onScreenAgentId: string | null;
  onScreenTaskId: string | null;
  /** Whether the main chat is on the screen beside that thread. */
  isMainChatBeside: boolean;
  /** If not, the main chat shows what is said in threads too. */
  offersThreads: boolean;
  /** False while the backend takes the user to be elsewhere, and tells their phone. */
  routesToDesktop: boolean;
}

export type Verdict =
  'deliver' | 'nothing-new' | 'turned-off' | 'muted' | 'hidden' | 'on-screen' | 'read' | 'routed-elsewhere';

export interface NotificationDecision {
  transition: AgentTransition;
  verdict: Verdict;
}

export interface TransitionDecider {
  seedBaseline(summary: AgentStatusSummary): void;
  /** Compares with the baseline, which the summary then replaces. */
  decide(summary: AgentStatusSummary): NotificationDecision | null;
  retainOnly(agentIds: Pick<ReadonlySet<string>, 'has'>): void;
}

const REMEMBERED_PER_AGENT = 32;

/**
 * States come twice and out of order: after a reconnect, or from a roster read that an event overtook. So each
 * Bot's latest messages and questions are remembered, and none of them is news a second time.
 */
export function createTransitionDecider(deps: { focus(): Focus; isEnabled(): boolean }): TransitionDecider {
  const baselines = new Map<string, { summary: AgentStatusSummary; history: string[] }>();

  const verdictOf = (transition: AgentTransition, history: readonly string[]): Verdict => {
    const { kind, agent, taskId } = transition;
    const subject = kind === 'agent-done' ? messageKeyOf(agent) : questionKeyOf(agent);
    if (subject === null || history.includes(subject)) return 'nothing-new';
    if (!deps.isEnabled()) return 'turned-off';
    if (!agent.notifyEnabled) return 'muted';
    if (agent.isHiddenFromSidebar) return 'hidden';
    const { onScreenAgentId, onScreenTaskId, isMainChatBeside, offersThreads, routesToDesktop } =
      deps.focus();
    const isMainChatShown = onScreenTaskId === null || isMainChatBeside;
    const isInMainChat = taskId === null || agent.isGroup || !offersThreads;
    const isChatShown = onScreenTaskId === taskId || (isMainChatShown && isInMainChat);
    if (onScreenAgentId === agent.id && isChatShown) return 'on-screen';
    // A question may come before its message does, and a task's thread is read apart from the chat.
    if (kind === 'agent-done' && taskId === null && agent.readAtLatestActivity) return 'read';
    return routesToDesktop ? 'deliver' : 'routed-elsewhere';
  };

  const seedBaseline = (summary: AgentStatusSummary) => {
    const news = [messageKeyOf(summary), questionKeyOf(summary)].filter((key) => key !== null);
    const older = baselines.get(summary.id)?.history.filter((key) => !news.includes(key)) ?? [];
    baselines.set(summary.id, { summary, history: [...older, ...news].slice(-REMEMBERED_PER_AGENT) });
  };

  return {
    seedBaseline,
    decide(summary) {
      const before = baselines.get(summary.id);
      seedBaseline(summary);
      const transition = before && transitionBetween(before.summary, summary);
      return transition ? { transition, verdict: verdictOf(transition, before.history) } : null;
    },
    retainOnly(agentIds) {
      for (const id of baselines.keys()) if (!agentIds.has(id)) baselines.delete(id);
    },
  };
}

const messageKeyOf = ({ lastMessageId }: AgentStatusSummary) =>
  lastMessageId === null ? null : `message ${lastMessageId}`;

const questionKeyOf = ({ awaitingReason, awaitingSince }: AgentStatusSummary) =>
  awaitingReason === null ? null : `question ${awaitingSince} ${awaitingReason}`;
