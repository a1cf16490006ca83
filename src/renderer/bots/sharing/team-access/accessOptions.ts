import type { Texts } from '../../../../foundation/messages/texts.ts';
import {
  type BotShareDetails,
  DEFAULT_SHARE_ROLE,
  type GeneralAccess,
  type GrantableRole,
} from '../../../client/sharing/vocabulary.ts';
import type { IconName } from '../../../platform/ui-kit/icon/namedIcons.ts';
import { text } from './messages.ts';

export type AccessOptionKey = 'only-you' | 'invited' | 'everyone' | 'organization';

export interface AccessOption {
  key: AccessOptionKey;
  label: string;
  description: string;
  iconName: IconName;
  iconSrc?: string | null | undefined;
  /** What picking it asks for. Never more than the default role. */
  access: GeneralAccess;
  /** Why it can't be picked just now. */
  unavailableReason?: string | undefined;
}

export interface AccessView {
  isDetailsPanel: boolean;
  /** The user has chosen a list of people, though it is still empty. */
  pickedInvited: boolean;
}

const organizationRowOf = ({ members }: BotShareDetails) =>
  members.find((member) => member.kind === 'organization');

export const hasListedMembers = ({ members }: BotShareDetails): boolean =>
  members.some(({ kind }) => kind !== 'organization');

/** Until the Bot is published, it is its owner's alone, and those on its list wait. */
export const awaitsPublishing = (details: BotShareDetails): boolean =>
  details.reach.kind === 'private' && details.viewerRole === 'owner' && details.members.length > 0;

function currentKeyOf(details: BotShareDetails, isPanel: boolean, pickedInvited: boolean): AccessOptionKey {
  if (isPanel && organizationRowOf(details)) return 'organization';
  if (details.generalAccess.kind === 'everyone') return 'everyone';
  const isAlone = details.viewerRole === 'owner' && !hasListedMembers(details) && !pickedInvited;
  return isPanel && isAlone ? 'only-you' : 'invited';
}

export function generalAccessOptionsOf(
  details: BotShareDetails,
  { isDetailsPanel, pickedInvited }: AccessView,
  say: Texts['say'],
): { options: AccessOption[]; current: AccessOption } {
  const { canShare, canInvite, hasAccessList, everyone } = details;
  // In the panel the options exclude each other; elsewhere the organization is a row of the list.
  const isPanel = isDetailsPanel && canShare;
  const flags = isPanel ? { clearsOrganization: true } : {};
  const role = DEFAULT_SHARE_ROLE;
  const organization = organizationRowOf(details)?.organization ?? details.candidates.organization;
  const listLabel = canInvite ? text.peopleYouInvite : text.invitedPeople;
  const listDetail = hasAccessList ? text.invitedDetail : text.onlyYouDetail;

  const all: Record<AccessOptionKey, Omit<AccessOption, 'key'>> = {
    'only-you': {
      label: say(text.onlyYou),
      description: say(text.onlyYouDetail),
      iconName: 'lock',
      access: { kind: 'invited', clearsList: true, ...flags },
    },
    invited: {
      label: say(hasAccessList ? listLabel : text.onlyYou),
      description: say(
        isPanel && canInvite && !hasListedMembers(details) ? text.addPeoplePrompt : listDetail,
      ),
      iconName: hasAccessList ? 'people' : 'lock',
      access: { kind: 'invited', ...flags },
    },
    everyone: {
      label: everyone.teamName ?? say(text.yourTeam),
      description: say(text.everyoneDetail),
      iconName: 'people-3',
      iconSrc: everyone.iconSrc,
      access: { kind: 'everyone', role, ...flags },
    },
    organization: {
      label: organization?.name ?? say(text.yourOrganization),
      description: say(text.organizationDetail),
      iconName: 'buildings',
      iconSrc: organization?.iconSrc,
      access: { kind: 'organization', role },
    },
  };
  const isOffered: Record<AccessOptionKey, boolean> = {
    'only-you': isPanel && details.viewerRole === 'owner',
    invited: !isPanel || hasAccessList || details.viewerRole !== 'owner',
    everyone: true,
    organization: isPanel ? organization !== null : Boolean(details.candidates.organization?.name),
  };
  const optionOf = (key: AccessOptionKey) => ({ key, ...all[key] });
  const keys = ['only-you', 'invited', 'everyone', 'organization'] as const;
  return {
    options: keys.filter((key) => isOffered[key]).map(optionOf),
    current: optionOf(currentKeyOf(details, isPanel, pickedInvited)),
  };
}

/** Users who may not share can still let in fewer people. The options are ordered by how many they let in. */
export function heldOptionsOf(
  options: readonly AccessOption[],
  current: AccessOption,
  heldReason: string | null,
): AccessOption[] {
  const currentAt = options.findIndex(({ key }) => key === current.key);
  return options.map((option, at) =>
    heldReason !== null && at > currentAt ? { ...option, unavailableReason: heldReason } : option,
  );
}

/** The current option's label where it is shown by itself. */
export function currentLabelOf(
  details: BotShareDetails,
  current: AccessOption,
  isPanel: boolean,
  say: Texts['say'],
): string {
  if (current.key !== 'invited') return current.label;
  // The summaries below count people, and a group or a team isn't one person.
  if (details.members.some(({ kind }) => kind !== 'person')) return say(text.everyoneListed);
  const count = details.members.length;
  if (details.viewerRole !== 'owner') return say(text.membersSummary, { count });
  if (count === 0 && !isPanel) return say(text.onlyYou);
  return say(text.ownMembersSummary, { count });
}

export interface BroadAccess {
  kind: 'everyone' | 'organization';
  name: string;
  role: GrantableRole;
  roles: readonly GrantableRole[];
}

/** The access of a whole team or organization, which has a role of its own beside the options. */
export function broadAccessOf(details: BotShareDetails, current: AccessOption): BroadAccess | null {
  if (current.key === 'organization') {
    const row = organizationRowOf(details);
    return row ? { kind: 'organization', name: current.label, role: row.role, roles: row.roles } : null;
  }
  const { generalAccess, everyone, roles } = details;
  return generalAccess.kind === 'everyone'
    ? { kind: 'everyone', name: everyone.label, role: generalAccess.role, roles }
    : null;
}

/** The details as they will be once a change of the general access has landed. */
export function applyGeneralAccess(details: BotShareDetails, access: GeneralAccess): BotShareDetails {
  const others = details.members.filter(({ kind }) => kind !== 'organization');
  if (access.kind === 'organization') {
    const organization = details.organization ?? { name: null, iconSrc: null };
    const row = { kind: 'organization', organization, role: access.role, roles: [] } as const;
    return { ...details, members: [...others, row], generalAccess: { kind: 'invited' } };
  }
  const kept = access.clearsOrganization ? others : details.members;
  const members = access.kind === 'invited' && access.clearsList ? [] : kept;
  return { ...details, members, generalAccess: access };
}
