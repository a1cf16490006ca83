import type { LocalEgressMode } from '../../../foundation/model/settings/localEgressMode.ts';
import type { LocalToolPermission } from '../../../foundation/model/settings/localToolPermission.ts';
import type { PrReviewOpenDestination } from '../../../proto/duzaziru/v1/agent_shared_pb.js';
import {
  LocalEgressMode as EgressMode,
  LocalToolControls_PermissionCeiling as Ceiling,
  type TambAutoReviewControls,
  TambAutoReviewRulesInEffect_Source as RulesSource,
} from '../../../proto/duzaziru/v1/team_controls_pb.js';
import type { ReviewRules, TeamMemberPolicy } from '../../../contracts/host/teams.ts';
import type { BackendAccess } from '../backend/backendAccess.ts';
import { dashboardClient, shortTimeout } from './dashboard.ts';

/** What a team's administrators have set, as far as it concerns one member. */
export interface TeamAdminReading {
  memberPolicy: TeamMemberPolicy;
  prReviewDestination?: PrReviewOpenDestination;
  viewerCanInviteMembers: boolean;
}

const AGENT_EMAIL_DENIED_WITHOUT_A_BACKEND_ANSWER = false;

/**
 * Reads the policy of the team that the call goes out in. Outside a team, nothing is limited except what a team has to
 * allow.
 */
export async function fetchTeamMemberPolicy(access: BackendAccess): Promise<TeamAdminReading> {
  const settings = await dashboardClient(access).getTeamAdminSettingsOrEmptyIfNotInTeam({}, shortTimeout);
  const { backgroundAgentSettings: codingAgents, tambAutoReviewControls: autoReview } = settings;
  const ceiling = ceilingOf(settings.localToolControls?.permissionCeiling);
  return {
    memberPolicy: {
      ...(ceiling && { localToolPermissionCeiling: ceiling }),
      localEgressMode: egressModeOf(settings.localEgressControls?.mode),
      agentEmailAllowed: settings.botEmailControls?.allowed ?? AGENT_EMAIL_DENIED_WITHOUT_A_BACKEND_ANSWER,
      teamBotSharingAllowed: settings.viewerMayShareTeamBots ?? true,
      autoReviewTeamEnforced: autoReview?.enforceEnabled === true,
      autoReviewTeamRules: rulesOf(autoReview),
      autoReviewRulesInEffect: autoReviewRulesInEffect(autoReview),
      connectorWritesNeedApproval: autoReview?.connectorWritesNeedApproval === true,
      connectorWriteTrustedUrls: autoReview?.connectorWriteTrustedUrls ?? [],
    },
    ...(codingAgents && { prReviewDestination: codingAgents.prReviewOpenDestination }),
    viewerCanInviteMembers: settings.viewerCanInviteMembers,
  };
}

// A limit that only later versions know must not read as none, so it counts as the strictest.

function ceilingOf(ceiling = Ceiling.UNSPECIFIED): LocalToolPermission | undefined {
  if (ceiling === Ceiling.UNSPECIFIED) return undefined;
  if (ceiling === Ceiling.ALWAYS) return 'always';
  return ceiling === Ceiling.ASK ? 'ask' : 'never';
}

function egressModeOf(mode = EgressMode.UNSPECIFIED): LocalEgressMode {
  if (mode === EgressMode.ALWAYS_ON) return 'always_on';
  return mode === EgressMode.UNSPECIFIED || mode === EgressMode.MEMBER ? 'member' : 'always_off';
}

const NO_TAMB_AUTO_REVIEW_RULES_IN_EFFECT = { kind: 'none' } as const;

function autoReviewRulesInEffect(
  controls: TambAutoReviewControls | undefined,
): TeamMemberPolicy['autoReviewRulesInEffect'] {
  const inEffect = controls?.rulesInEffect;
  if (!controls || inEffect?.source === RulesSource.NONE) return NO_TAMB_AUTO_REVIEW_RULES_IN_EFFECT;
  if (inEffect?.source === RulesSource.TEAM_ADDS) return { kind: 'adds', rules: rulesOf(inEffect) };
  if (inEffect?.source === RulesSource.TEAM_REPLACES) return { kind: 'replaces', rules: rulesOf(inEffect) };
  return { kind: 'unknown' };
}

const rulesOf = (rules: Partial<ReviewRules> = {}): ReviewRules => ({
  allowInstructions: instructionsOf(rules.allowInstructions),
  blockInstructions: instructionsOf(rules.blockInstructions),
});

const instructionsOf = (texts: readonly string[] = []): string[] => [
  ...new Set(texts.map((text) => text.trim()).filter(Boolean)),
];
