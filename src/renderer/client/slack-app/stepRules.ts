import type { RosterSlackStatus } from '../../../contracts/host/serverRoster.ts';
import type { SlackConnectStep } from './step.ts';

type Step = SlackConnectStep;

/** How the dialog looks while something is under way: with the workspace it is about, or plain. */
export function slackBusyLookOf(step: Step, slackStatus: RosterSlackStatus): 'connected' | 'plain' | null {
  switch (step.kind) {
    case 'updating':
      return 'connected';
    case 'loading':
      return slackStatus === 'connected' || slackStatus === 'needs_update' ? 'connected' : 'plain';
    case 'installing':
    case 'checking':
    case 'disconnecting':
      return 'plain';
    case 'pending_admin_approval':
      return step.redirecting ? 'plain' : null;
    default:
      return null;
  }
}

export function slackStepOffersActions(
  step: Step,
  { canConnect, isAddFlow }: { canConnect: boolean; isAddFlow: boolean },
): boolean {
  if (slackBusyLookOf(step, 'none') !== null || step.kind === 'unavailable') return false;
  switch (step.kind) {
    case 'not_connected':
      return canConnect || isAddFlow;
    case 'reconnect_required':
    case 'mivren_approval_required':
    case 'connect_failed':
      return canConnect;
    default:
      return true;
  }
}
