// How the pages speak of who may use a Bot. The host's words for the same are in `contracts/host/botAccess.ts`.
import type { SlackShareView } from './slackSharing.ts';

export type ShareRole = 'owner' | GrantableRole;
export type GrantableRole = 'manager' | 'collaborator' | 'viewer';
export const DEFAULT_SHARE_ROLE = 'collaborator';

export type ShareAudience = 'private' | 'shared';

/** The Bot's own team is none of these: it is the general access `everyone`. */
export type SharePrincipal =
  | { kind: 'person'; userId: number }
  | { kind: 'group'; groupId: string }
  | { kind: 'other-team'; teamId: number }
  | { kind: 'organization' };

export function principalKeyOf(principal: SharePrincipal): string {
  switch (principal.kind) {
    case 'person':
      return `person:${principal.userId}`;
    case 'group':
      return `group:${principal.groupId}`;
    case 'other-team':
      return `other-team:${principal.teamId}`;
    case 'organization':
      return 'organization';
  }
}

export interface SharePerson {
  userId: number;
  name: string;
  /** Empty where the viewer may not see it. */
  email: string;
  avatarSrc: string | null;
}

/** The owner or the viewer, whose id is unknown where no list names them. */
export type ShareParty = Omit<SharePerson, 'userId'> & { userId: number | null };

export interface ShareGroup {
  id: string;
  name: string;
  memberCount?: number;
}

export interface ShareTeam {
  teamId: number;
  name: string;
  iconSrc: string | null;
}

export interface ShareOrganization {
  name: string | null;
  iconSrc: string | null;
}

export type ShareMember = { role: GrantableRole } & (
  | { kind: 'person'; person: SharePerson }
  | ({ kind: 'group' } & ShareGroup)
  | ({ kind: 'other-team' } & ShareTeam)
  | { kind: 'organization'; organization: ShareOrganization; roles: readonly GrantableRole[] }
);

export function principalOfMember(member: ShareMember): SharePrincipal {
  switch (member.kind) {
    case 'person':
      return { kind: 'person', userId: member.person.userId };
    case 'group':
      return { kind: 'group', groupId: member.id };
    case 'other-team':
      return { kind: 'other-team', teamId: member.teamId };
    case 'organization':
      return { kind: 'organization' };
  }
}

/** Who can use the Bot beyond its listed members. The flags, and `organization`, occur only in changes. */
export type GeneralAccess =
  | { kind: 'invited'; clearsList?: boolean; clearsOrganization?: boolean }
  | { kind: 'everyone'; role: GrantableRole; clearsOrganization?: boolean }
  | { kind: 'organization'; role: GrantableRole };

export type ShareReach =
  | { kind: 'private' }
  | { kind: 'organization'; organizationName: string | null }
  | { kind: 'team' | 'teams'; teamName: string | null }
  | { kind: 'people'; othersCount: number };

export interface ShareCandidates {
  people: readonly SharePerson[];
  groups: readonly ShareGroup[];
  organization: ShareOrganization | null;
  teams: readonly ShareTeam[];
  botTeam?: { people: readonly SharePerson[] };
}

/** The Bot's team. `label` is its name, or a general word for it. */
export interface ShareEveryone {
  teamName: string | null;
  label: string;
  iconSrc: string | null;
}

export interface BotShareDetails {
  owner: ShareParty;
  viewer: ShareParty;
  viewerRole: ShareRole;
  /** The members, without the owner. */
  members: readonly ShareMember[];
  generalAccess: GeneralAccess;
  everyone: ShareEveryone;
  canShare: boolean;
  canInvite: boolean;
  /** Otherwise the Bot is either published to its team or not. */
  hasAccessList: boolean;
  roles: readonly GrantableRole[];
  candidates: ShareCandidates;
  organization: ShareOrganization | null;
  reach: ShareReach;
  isIntroShown: boolean;
  slack: SlackShareView | null;
}

export type AccessChange =
  | { kind: 'add' | 'set-role'; principal: SharePrincipal; role: GrantableRole }
  | { kind: 'remove'; principal: SharePrincipal }
  | { kind: 'set-general-access'; access: GeneralAccess };

export type ShareChange = AccessChange | { kind: 'create-link' };

/** Whom a change is about, for its question. `isGroup`: more than one person. */
export interface ShareSubject {
  name: string;
  isGroup: boolean;
  isViewer?: boolean;
}

export type ShareConfirmKind =
  | 'make-private'
  | 'only-you'
  | 'unpublish'
  | 'remove-access'
  | 'add-manager'
  | 'everyone-in-manager'
  | 'remove-manager'
  | 'everyone-manager';

export type ShareRunFailureReason = 'changed' | 'unavailable' | 'unsettled';

export type ShareRunOutcome =
  | { kind: 'updated' }
  | { kind: 'skipped'; reason: 'needs-confirm' | 'unchanged' }
  | { kind: 'failed'; reason: ShareRunFailureReason };

export interface SharePlan {
  /** The consent that has to be obtained before `run` is called. */
  confirm: ShareConfirmKind | null;
  /** Whoever loses access by it can no longer manage the Bot either. */
  endsManaging?: boolean;
  /** Rejects with the errors of `shareErrors.ts`, or with the failure of a call. */
  run(): Promise<ShareRunOutcome>;
}

export type AddedAudience = 'none' | 'broad';

export interface AudienceChange {
  isPrivateToViewer: boolean;
  addedAudience: AddedAudience;
}

export const isPrivateBotBroadening = ({ isPrivateToViewer, addedAudience }: AudienceChange): boolean =>
  isPrivateToViewer && addedAudience === 'broad';
