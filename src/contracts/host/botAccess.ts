export type AgentAccessPrincipal =
  | { kind: 'team' }
  | { kind: 'user'; userId: number }
  /** A 64-bit id, in decimal. */
  | { kind: 'group'; groupId: string }
  | { kind: 'other_team'; teamId: number }
  | { kind: 'organization' };

export type AccessRole = 'user' | 'manager';

export interface AccessEntry {
  principal: AgentAccessPrincipal;
  role: AccessRole;
  invitedAsEmail?: string;
}

export interface AccessPerson {
  userId: number;
  name: string;
  /** Empty where the viewer may not see it. */
  email: string;
  avatarPhoto: string | null;
}

export interface AccessGroup {
  id: string;
  name: string;
  memberCount: number;
}

export interface AccessTeam {
  teamId: number;
  name: string;
  iconPhoto: string | null;
}

export interface SlackChannel {
  channelId: string;
  name: string;
  isPrivate: boolean;
  botIsMember: boolean;
}

export interface SlackSharing {
  enabled: boolean;
  slackTeamId: string;
  slackWorkspaceName: string;
  workspaceShared: boolean;
  workspaceReach: boolean;
  channels: SlackChannel[];
}

/** Who may use a Bot. */
export interface AgentAccess {
  entries: AccessEntry[];
  teamRowOn: boolean;
  groupsEnabled: boolean;
  /** An update names it, and is refused when somebody else has changed the access since. */
  expectedStateToken: string;
  availableRoles: AccessRole[];
  creatorUserId: number | null;
  viewerUserId: number | null;
  deletedGroupIds: string[];
  /** Present only if the Bot may be shared beyond its team. */
  crossTier?: {
    isEditable: boolean;
    organization: { name: string; iconPhoto: string | null; teamCount?: number } | null;
    teams: AccessTeam[];
  };
  botTeam?: { team: AccessTeam; people: AccessPerson[]; groups: AccessGroup[] };
  personalBotPeople?: AccessPerson[];
  listedPeople?: AccessPerson[];
  listedGroups?: AccessGroup[];
  slackSharing?: SlackSharing;
}

/** Whom a search has found. */
export interface AccessCandidates {
  people: AccessPerson[];
  nextPeopleCursor: string;
  groups: AccessGroup[];
  teams: AccessTeam[];
  /** Those of the Bot's own team, when they are to come first. They aren't among `people` then. */
  botTeam?: { people: AccessPerson[] };
  slackChannels?: SlackChannel[];
}

/** Refusal code of calls that would give a Bot to a team whose administrator has turned sharing off. */
export const SHARING_DISABLED = 'sharing/disabled';

export interface SharingRefusal {
  kind: 'refused';
  /** For the user. */
  message: string;
  reason?: 'sharing-disabled';
}

export type AccessUpdate =
  { kind: 'updated'; access: AgentAccess } | { kind: 'changed' | 'unsettled' } | SharingRefusal;

export interface AccessInvite {
  email: string;
  createdAtMs: number;
  expiresAtMs: number;
  lastSharedAtMs: number;
}

/** How many invites are open, and how many may be. */
export interface InviteCapUsage {
  used: number;
  limit: number;
}

export type InviteCreation =
  | {
      kind: 'created';
      invite: AccessInvite;
      inviteUrl: string;
      /** The address had an open invite already. */
      reshared: boolean;
      graceMs: number;
      capUsage: InviteCapUsage | null;
      inviteEmailSent: boolean;
    }
  /** `team_account`: whoever has the address uses Bots as a member of a team. */
  | { kind: 'invalid_email' | 'already_has_access' | 'team_account' | 'cap_reached' | 'rate_limited' }
  | SharingRefusal;

export interface InviteSender {
  displayName: string;
  avatarPhoto: string | null;
}

export interface InvitedBot {
  agentId: string;
  name: string;
  avatarShape: string;
  avatarColor: string;
  avatarPhoto: string | null;
}

export type InvitePreview =
  | { kind: 'open'; bot: InvitedBot; sender: InviteSender | null }
  | { kind: 'ended' | 'invalid'; sender: InviteSender | null }
  /** This user has accepted the invite, and may have lost the Bot since. */
  | { kind: 'accepted'; sender: InviteSender | null }
  /** The backend can't tell at the moment whether the invite is for this user. */
  | { kind: 'retry' };

export type TeamLinkPreview = { kind: 'no_team' } | { kind: 'team'; teamId: number; isEnabled: boolean };
