import type { LocalToolResolution } from '../../../contracts/coordinator/methods/requests.ts';
import { localToolActionStanding } from '../../../foundation/local-tools/actions.ts';
import { parseGrantRecipient, splitMessagesSendTarget } from '../../../foundation/local-tools/sendTargets.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import type { LocalToolPermissionStore } from '../../client/account/localToolPermission.ts';
import type { LocalToolPermissionAsk } from '../../client/entries/localToolAsk.ts';

export interface ResolveDeps
  extends Pick<LocalToolPermissionStore, 'setPermission' | 'recordStandingGrant' | 'recordApproval'> {
  /** The host takes approvals and grants for its own computer only. */
  recordApprovalLocally: boolean;
  report(error: unknown): void;
}

export interface ResolvedAsk {
  /** What the Bot may be told. */
  sent: LocalToolResolution;
  standingSaveFailed: boolean;
}

const ONCE = { always: 'allow-once', never: 'deny' } as const;

export const isForbiddenByTeam = ({ standingGrant }: LocalToolPermissionAsk): boolean =>
  standingGrant?.kind === 'unavailable' && standingGrant.reason === 'team-policy';

/** Whom "always" would be saved for: only ever the recipient or app that the card shows. */
export function grantRecipientOf({ standingGrant, target }: LocalToolPermissionAsk): string | null {
  if (standingGrant?.kind !== 'offered') return null;
  const shown = parseGrantRecipient(splitMessagesSendTarget(target).recipient);
  return shown !== null && shown === parseGrantRecipient(standingGrant.recipient)
    ? standingGrant.recipient
    : null;
}

/**
 * Does on this computer what an answer needs: the lasting permission or grant first, then the approval of this one
 * request. What is forbidden, or can't be saved, makes the answer weaker.
 */
export async function resolveLocalToolPermissionAsk(
  ask: LocalToolPermissionAsk,
  requested: LocalToolResolution,
  deps: ResolveDeps,
): Promise<ResolvedAsk> {
  const { requestId: approvalId, action, target, workingDirectory, isConfined, machineId } = ask;
  const wish = action === 'send-mail' ? 'deny' : requested;
  const resolved =
    wish === 'always' || wish === 'never'
      ? await saveLasting(ask, wish, deps)
      : { sent: wish, standingSaveFailed: false };
  const { sent } = resolved;
  if (!deps.recordApprovalLocally) return resolved;
  if (sent === 'allow-once' || (sent === 'always' && localToolActionStanding(action) === 'subject'))
    await deps.recordApproval(
      withoutAbsent({ approvalId, action, target, workingDirectory, isConfined, machineId }),
    );
  return resolved;
}

async function saveLasting(
  ask: LocalToolPermissionAsk,
  wish: 'always' | 'never',
  deps: ResolveDeps,
): Promise<ResolvedAsk> {
  const { action, machineId, recipientName } = ask;
  const standing = localToolActionStanding(action);
  const resolved = (holds: boolean): ResolvedAsk => ({
    sent: holds ? wish : ONCE[wish],
    standingSaveFailed: false,
  });
  if (wish === 'always' ? isForbiddenByTeam(ask) : standing !== 'global') return resolved(false);
  try {
    if (standing === 'global') return resolved((await deps.setPermission(wish, machineId)) === wish);
    if (standing !== 'subject') return resolved(standing === 'setting');
    const recipient = grantRecipientOf(ask);
    if (recipient === null || !deps.recordApprovalLocally) return resolved(false);
    const { stored } = await deps.recordStandingGrant({
      action,
      recipient,
      ...(action === 'use-app' && recipientName && { recipientName }),
      ...(machineId && { machineId }),
    });
    return resolved(stored);
  } catch (error) {
    deps.report(error);
    return { sent: ONCE[wish], standingSaveFailed: standing === 'global' };
  }
}
