import type { NotificationPreferences } from '../../contracts/host/desktopSettings.ts';
import type { Notice, NoticeOptions } from '../../desktop-runtime/contract/system.ts';
import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import type { AgentTransition } from './agentTransitions.ts';
import type { NotificationText } from './notificationText.ts';
import type { Verdict } from './transitionDecider.ts';

export interface ShowDeps {
  makeNotice(options: NoticeOptions): Notice;
  getPreferences(): NotificationPreferences;
  playSound(): void;
  openAgent(target: { agentId: string; taskId: string | null }): void;
  reportDecision(decision: {
    kind: AgentTransition['kind'];
    outcome: Exclude<Verdict, 'deliver'> | 'delivered' | 'error';
  }): void;
}

/** Null when the desktop wouldn't show it. A question sounds as the system likes; a message has the app's own sound. */
export function showNotification(
  transition: AgentTransition,
  text: NotificationText,
  deps: ShowDeps,
): Notice | null {
  const { kind, agent, taskId } = transition;
  const { isSoundEnabled } = deps.getPreferences();
  const isDone = kind === 'agent-done';
  let notice: Notice;
  try {
    notice = deps.makeNotice({
      ...text,
      silent: isDone || !isSoundEnabled,
      urgency: isDone ? 'normal' : 'critical',
    });
    notice.once('click', () => deps.openAgent({ agentId: agent.id, taskId }));
    notice.show();
  } catch (error) {
    deps.reportDecision({ kind, outcome: 'error' });
    reportDesktopEdgeFailure('os-notifications', 'toast', error);
    return null;
  }
  try {
    if (isDone && isSoundEnabled) deps.playSound();
  } catch (error) {
    reportDesktopEdgeFailure('os-notifications', 'sound', error);
  }
  deps.reportDecision({ kind, outcome: 'delivered' });
  return notice;
}
