import {
  TEAMS_SERVER_NOT_READY,
  type TeamsConnectedAccount,
  type TeamsConsentResult,
  type TeamsInstallState,
} from '../../../contracts/host/teamsApp.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import type {
  TeamsConnectStep,
  TeamsConsentRefusal,
  TeamsFailedStep,
  TeamsFailureCode,
  TeamsOperation,
  TeamsStepOf,
} from './step.ts';

type Step = TeamsConnectStep;
const whenTrue = (flag: boolean | undefined) => (flag ? (true as const) : undefined);

export const failedTeamsStep = (operation: TeamsOperation, reason = ''): TeamsFailedStep => ({
  kind: 'failed',
  code:
    reason === 'teams_submit_blocked'
      ? 'orvo-bot-teams/submit-blocked'
      : `orvo-bot-teams/${operation}-failed`,
  operation,
  // A reason of one word is a backend code, which says nothing to people.
  ...(reason.includes(' ') && { note: reason }),
});

export const rejectedTeamsStep = (note: string): TeamsFailedStep => ({
  kind: 'failed',
  code: 'orvo-bot-teams/rejected',
  operation: 'install',
  ...(note && { note }),
});

const CONSENT_CODES: Record<TeamsConsentResult, TeamsFailureCode> = {
  access_denied: 'orvo-bot-teams/authorization-declined',
  other: 'orvo-bot-teams/authorization-incomplete',
  consent_required: 'orvo-bot-teams/admin-approval-required',
  grant_conflict: 'orvo-bot-teams/grant-conflict',
};

export const refusedTeamsStep = (
  result: TeamsConsentResult,
  attempt: Omit<TeamsConsentRefusal, 'result'>,
): TeamsFailedStep => ({
  kind: 'failed',
  code: CONSENT_CODES[result],
  operation: 'connect',
  ...(result !== 'other' && { refusal: { result, ...attempt } }),
});

/** The account with which the user has come back from Microsoft, even if it is the one that was connected before. */
export function arrivedAccount(
  before: TeamsInstallState,
  { connectedAccount: account, ownerTenants }: TeamsInstallState,
): TeamsConnectedAccount | null {
  const authorisedAtMs = (tenants: TeamsInstallState['ownerTenants']) =>
    tenants.find(({ tenantId }) => tenantId === account?.tenantId)?.managerAuthUpdatedAtMs ?? 0;
  const { tenantId, username } = before.connectedAccount ?? {};
  const isAsBefore =
    account?.tenantId === tenantId &&
    account?.username === username &&
    authorisedAtMs(ownerTenants) <= authorisedAtMs(before.ownerTenants);
  return isAsBefore ? null : account;
}

export const pendingTeamsStep = (state: TeamsInstallState | null): TeamsStepOf<'pending_admin_approval'> => ({
  kind: 'pending_admin_approval',
  tenant: state?.tenant ?? null,
  filedAtMs: state?.approvalRequestFiledAtMs ?? null,
  adminCenterUrl: state?.teamsAdminCenterUrl ?? null,
});

const linksOf = ({ botStatus, teamsHomeUrl }: TeamsInstallState) =>
  withoutAbsent({ teamsAppUrl: botStatus?.teamsAppUrl ?? undefined, teamsHomeUrl });

const warningOf = ({ failureReason }: TeamsInstallState) =>
  failureReason?.includes(' ') ? { warning: failureReason } : {};

function teamsInstallStepOf(state: TeamsInstallState): Step {
  const { status, tenant, catalogAppId, installedTeams } = state;
  switch (status) {
    case 'provisioning':
      return { kind: 'installing' };
    case 'unsupported_harness':
    case 'not_published':
      return { kind: 'unavailable', reason: status };
    case 'unavailable': {
      const isServerReady = state.failureReason !== TEAMS_SERVER_NOT_READY;
      return { kind: 'unavailable', reason: isServerReady ? 'provisioner_unavailable' : 'server_not_ready' };
    }
    case 'not_connected':
    case 'connected':
    case 'app_created':
    case 'removed':
      return { kind: 'not_connected' };
    case 'pending_admin_approval':
      return pendingTeamsStep(state);
    case 'installed':
    case 'update_pending':
      return { kind: status, tenant, catalogAppId, installedTeams };
    case 'removed_in_teams':
      return { kind: status, tenant };
  }
}

/** In these states there is no app, or no longer one, even if the Bot still answers. */
const WITHOUT_APP: readonly TeamsInstallState['status'][] = [
  'not_connected',
  'removed',
  'removed_in_teams',
  'unsupported_harness',
  'not_published',
  'unavailable',
];

/** What Teams says about the Bot comes before the state of its install. Null: it says nothing of use. */
export function teamsConnectedStepOf(state: TeamsInstallState): Step | null {
  const { botStatus, tenant, catalogAppId, installedTeams } = state;
  if (!botStatus || WITHOUT_APP.includes(state.status)) return null;
  if (!botStatus.connected) {
    const { reason, adminConsentUrl } = botStatus;
    if (reason === null || reason === 'removed' || reason === 'not_set_up') return null;
    if (reason === 'admin_approval') return pendingTeamsStep(state);
    return {
      kind: 'teams_not_connected',
      reason,
      tenant,
      adminConsentUrl: reason === 'admin_consent' ? adminConsentUrl : null,
      teams: installedTeams,
      ...withoutAbsent({ catalogAppId: catalogAppId ?? undefined }),
      ...linksOf(state),
    };
  }
  const { definitionUpdateNeeded, definitionUpdateInReview, definitionUpdateProfileChanged } = state;
  const place = { tenant, catalogAppId, installedTeams, ...linksOf(state), ...warningOf(state) };
  const knowsOfUpdate = definitionUpdateNeeded || definitionUpdateInReview || definitionUpdateProfileChanged;
  if (state.status === 'update_pending' && !knowsOfUpdate) return { kind: 'update_pending', ...place };
  return {
    kind: 'installed',
    ...place,
    ...withoutAbsent({
      isUpdateWaitingOnAdmin: whenTrue(definitionUpdateInReview),
      needsDefinitionUpdate: whenTrue(definitionUpdateNeeded),
      isNewAppVersion: whenTrue(definitionUpdateProfileChanged),
      suggestsAddToTeam: whenTrue(botStatus.suggestAddToTeam),
      isReadyToAdd: whenTrue(botStatus.readyToAdd),
    }),
  };
}

export function teamsIntegrationStepOf(state: TeamsInstallState): Step {
  const connected = teamsConnectedStepOf(state);
  if (connected) return connected;
  const { status, rejectionNote, failureReason } = state;
  const isUnfinished = status === 'connected' || status === 'app_created';
  if (rejectionNote !== null && (isUnfinished || status === 'update_pending'))
    return rejectedTeamsStep(rejectionNote);
  if (failureReason !== null && isUnfinished) return failedTeamsStep('install', failureReason);
  const step = teamsInstallStepOf(state);
  return step.kind === 'installed' || step.kind === 'update_pending'
    ? { ...step, ...warningOf(state) }
    : step;
}

const WITH_APP: readonly Step['kind'][] = [
  'installing',
  'pending_admin_approval',
  'teams_not_connected',
  'installed',
  'update_pending',
];

/** Whether the Bot is in Teams, or on its way there. */
export const hasTeamsApp = (state: TeamsInstallState, tenantId: string | null = null): boolean =>
  WITH_APP.includes(teamsIntegrationStepOf(state).kind) &&
  (tenantId === null || !state.tenant || state.tenant.tenantId === tenantId);

export function isTeamsAppUpToDate(state: TeamsInstallState): boolean {
  const step = teamsIntegrationStepOf(state);
  return step.kind === 'installed' && (!step.needsDefinitionUpdate || step.isUpdateWaitingOnAdmin === true);
}

/** The state may still speak of the update that was just made. */
export function teamsStepAfterUpdate(step: Step, isInReview: boolean): Step {
  const waits = isInReview ? { isUpdateWaitingOnAdmin: true as const } : {};
  if (step.kind === 'update_pending') return { ...step, kind: 'installed', ...waits };
  if (step.kind !== 'installed') return step;
  const {
    needsDefinitionUpdate: _needs,
    isUpdateWaitingOnAdmin: _waits,
    isNewAppVersion: _new,
    ...current
  } = step;
  return { ...current, ...waits };
}

const RESTING: readonly Step['kind'][] = [
  'not_connected',
  'pending_admin_approval',
  'teams_not_connected',
  'installed',
  'update_pending',
  'removed_in_teams',
];

/** Whether nothing is under way, so that a new reading may take the step's place. */
export const isTeamsRestingStep = ({ kind }: Step): boolean => RESTING.includes(kind);

/** Whether the step may offer to disconnect the user's Microsoft account. */
export const teamsStepShowsTenant = (step: Step): boolean =>
  isTeamsRestingStep(step) || step.kind === 'ask_admin_role' || step.kind === 'failed';
