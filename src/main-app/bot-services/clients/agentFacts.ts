import {
  OrvoBotAgentApprovalMode,
  OrvoBotAgentKind,
  OrvoBotAgentViewerAccess,
  OrvoBotAgentViewerAction,
  OrvoBotAgentVisibility,
  OrvoBotAutomationPolicyAction,
  type OrvoBotAgent,
} from '../../../proto/duzaziru/v1/agents_pb.js';
import type { OrvoBotSlackConnection } from '../../../proto/duzaziru/v1/slack_app_pb.js';
import type { BotVisibility } from '../../../foundation/model/bots/botSharing.ts';
import type { BotProfile, BotTeamFacts, RosterSlackStatus } from '../../../contracts/host/serverRoster.ts';
import { parseAgentId } from '../../../foundation/model/bots/agentId.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';

/** The reference under which pages find a picture from the web; null for none. */
export type PhotoReference = (url: string | undefined) => string | null;

export const profileOf = (agent: OrvoBotAgent, photoOf: PhotoReference): BotProfile => ({
  name: agent.name,
  description: agent.description,
  title: agent.title,
  avatarShape: agent.avatarShape,
  avatarColor: agent.avatarColor,
  avatarVersion: agent.avatarVersion ?? null,
  avatarPhoto: photoOf(agent.avatarUrl),
});

/** Undefined for a single Bot, whatever its record lists. */
export const groupMemberIdsOf = ({ kind, memberAgentIds }: OrvoBotAgent): string[] | undefined =>
  kind === OrvoBotAgentKind.ROOM ? memberAgentIds.flatMap((id) => parseAgentId(id) ?? []) : undefined;

type Facts = Required<BotTeamFacts>;

const VISIBILITIES: ReadonlyMap<OrvoBotAgentVisibility, BotVisibility> = new Map([
  [OrvoBotAgentVisibility.OWNER, 'owner'],
  [OrvoBotAgentVisibility.TEAM, 'team'],
]);
const VIEWER_ACCESS: ReadonlyMap<OrvoBotAgentViewerAccess, Facts['viewerAccess']> = new Map([
  [OrvoBotAgentViewerAccess.DIRECT, 'direct'],
  [OrvoBotAgentViewerAccess.GROUP, 'group'],
  [OrvoBotAgentViewerAccess.TEAM, 'team'],
]);
const VIEWER_ACTIONS: ReadonlyMap<OrvoBotAgentViewerAction, Facts['viewerAllowedActions'][number]> = new Map([
  [OrvoBotAgentViewerAction.SHARE_IN_PLACE, 'share_in_place'],
  [OrvoBotAgentViewerAction.MANAGE_CREDENTIALS, 'manage_credentials'],
]);
const AUTOMATION_ACTIONS: ReadonlyMap<
  OrvoBotAutomationPolicyAction,
  Facts['automationPolicy']['viewerAllowedActions'][number]
> = new Map([
  [OrvoBotAutomationPolicyAction.CREATE, 'create'],
  [OrvoBotAutomationPolicyAction.CHANGE_POLICY, 'change_policy'],
]);

/** Leaves out what only a newer backend allows, since this app can't offer it. */
const knownOf = <Wire, Known>(table: ReadonlyMap<Wire, Known>, wires: readonly Wire[]): Known[] =>
  wires.flatMap((wire) => table.get(wire) ?? []);

export const automationPolicyOf = (
  policy: NonNullable<OrvoBotAgent['routinePolicy']>,
): Facts['automationPolicy'] => ({
  allowCollaboratorCreation: policy.allowCollaboratorCreation,
  viewerAllowedActions: knownOf(AUTOMATION_ACTIONS, policy.viewerAllowedActions),
});

export function teamFactsOf(
  agent: OrvoBotAgent,
  { slack, photoOf }: { slack: OrvoBotSlackConnection | undefined; photoOf: PhotoReference },
): BotTeamFacts {
  const { routinePolicy, autoReview } = agent;
  const visibility = VISIBILITIES.get(agent.visibility ?? OrvoBotAgentVisibility.UNSPECIFIED);
  return withoutAbsent<BotTeamFacts>({
    serverId: agent.id || undefined,
    visibility,
    teamId: agent.teamId,
    published: visibility === 'team' ? agent.publishedAt !== undefined : undefined,
    isAccessGrantsOnly: agent.accessGrantsOnly,
    isAccessOwnerOnly: agent.accessOwnerOnly,
    sharedWithOthers: agent.sharedWithOthers,
    isTeamDefault: agent.teamDefaultForViewer || undefined,
    viewerIsOwner: agent.viewerIsOwner ?? true,
    viewerCanManage: agent.viewerCanManage,
    viewerSessionId: agent.viewerSessionId || undefined,
    viewerAccess: VIEWER_ACCESS.get(agent.viewerAccess ?? OrvoBotAgentViewerAccess.UNSPECIFIED),
    viewerAllowedActions: knownOf(VIEWER_ACTIONS, agent.viewerAllowedActions),
    automationPolicy: routinePolicy && automationPolicyOf(routinePolicy),
    ownerDisplayName: agent.ownerDisplayName,
    publicDescription: agent.publicDescription,
    people:
      agent.people.length > 0
        ? agent.people.map(({ displayName, avatarUrl, isViewer, userId }) => ({
            displayName,
            avatarPhoto: photoOf(avatarUrl),
            isViewer,
            ...(userId !== undefined && { userId }),
          }))
        : undefined,
    slackStatus: slack && slackStatusOf(slack),
    slackWorkspaceName: slack?.workspaceName,
    botAutoReview: autoReview && {
      approvalMode: autoReview.approvalMode === OrvoBotAgentApprovalMode.READ_ONLY ? 'read-only' : 'default',
    },
  });
}

function slackStatusOf(slack: OrvoBotSlackConnection): RosterSlackStatus {
  if (slack.removedInSlack) return 'removed';
  if (slack.appUnreachable) return 'reconnect';
  if (slack.connected) return slack.needsManifestUpdate ? 'needs_update' : 'connected';
  if (slack.pendingAdminApproval) return slack.approvalRequestUnsent ? 'request_unsent' : 'pending';
  return slack.approvalDenied ? 'declined' : 'none';
}
