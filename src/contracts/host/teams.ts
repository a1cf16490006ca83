import type { LocalEgressMode } from '../../foundation/model/settings/localEgressMode.ts';
import type { LocalToolPermission } from '../../foundation/model/settings/localToolPermission.ts';

/** The user was moved from a team that is no longer theirs. */
export interface TeamFallback {
  fromTeamId: number;
  fromTeamName: string | null;
  toTeam: { id: number; name: string } | null;
}

export interface SelectedTeam {
  selectedTeamId: number | null;
  /** The fall back to another team, until the user has acknowledged it. */
  fallback: TeamFallback | null;
}

export interface TeamMembership {
  id: number;
  name: string;
  hasBilling: boolean;
  seats: number;
  isDirectMember: boolean;
  isEnterprise: boolean;
  iconUrl: string | null;
}

export interface ReviewRules {
  allowInstructions: string[];
  blockInstructions: string[];
}

/** What the team decides for its members. */
export interface TeamMemberPolicy {
  localToolPermissionCeiling?: LocalToolPermission;
  localEgressMode: LocalEgressMode;
  agentEmailAllowed: boolean;
  teamBotSharingAllowed: boolean;
  autoReviewTeamEnforced: boolean;
  autoReviewTeamRules: ReviewRules;
  /** Whether the team's rules join the member's own or take their place. */
  autoReviewRulesInEffect: { kind: 'none' | 'unknown' } | { kind: 'adds' | 'replaces'; rules: ReviewRules };
  connectorWritesNeedApproval?: boolean;
  connectorWriteTrustedUrls?: string[];
}

/** How many of a call's addresses get an invite. */
export const MOST_TEAM_INVITES = 20;

export type TeamInviteEligibility =
  { kind: 'ineligible' } | { kind: 'eligible'; teamId: number; isUnifiedTeam: boolean };

export interface TeamMember {
  userId: number;
  displayName: string;
  email: string;
  avatarPhoto?: string | null;
  isViewer: boolean;
}
