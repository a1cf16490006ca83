import type { AgentStatusSummary } from './agentSummary.ts';
import { type AgentTransition, transitionBetween } from './agentTransitions.ts';

/** Where the user's attention is. */
export interface Focus {
  /** Of the app's window that has the focus; null when none has. */
  onScreen: { agentId: string; taskId: string | null } | null;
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
  /** A Bot's first summary only sets its baseline. */
  decide(summary: AgentStatusSummary): NotificationDecision | null;
  forget(agentId: string): void;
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
    const { onScreen, routesToDesktop } = deps.focus();
    if (onScreen?.agentId === agent.id && onScreen.taskId === taskId) return 'on-screen';
    // A question may come before its message does, and a task's thread is read apart from the chat.
    if (kind === 'agent-done' && taskId === null && agent.readAtLatestActivity) return 'read';
    return routesToDesktop ? 'deliver' : 'routed-elsewhere';
  };

  return {
    decide(summary) {
      const before = baselines.get(summary.id);
      const history = before?.history ?? [];
      const news = [messageKeyOf(summary), questionKeyOf(summary)].filter((key) => key !== null);
      baselines.set(summary.id, {
        summary,
        history: [...history.filter((key) => !news.includes(key)), ...news].slice(-REMEMBERED_PER_AGENT),
      });
      const transition = before && transitionBetween(before.summary, summary);
      return transition ? { transition, verdict: verdictOf(transition, history) } : null;
    },
    forget: (agentId) => void baselines.delete(agentId),
  };
}

const messageKeyOf = ({ lastMessageId }: AgentStatusSummary) =>
  lastMessageId === null ? null : `message ${lastMessageId}`;

const questionKeyOf = ({ awaiting }: AgentStatusSummary) =>
  awaiting && `question ${awaiting.since} ${awaiting.reason}`;
