import { teammateOf } from '../../client/sharing/shareDetails.ts';
import type { BotShareDetails, ShareParty } from '../../client/sharing/vocabulary.ts';
import type { TeamMember } from '../../../contracts/host/teams.ts';

export interface PeopleSummary {
  /** The viewer, then the others as far as they are known by name. */
  people: Pick<ShareParty, 'name' | 'email' | 'avatarSrc'>[];
  /** Null where a group, a team or an organization is on the list, whose members may be counted twice. */
  othersCount: number | null;
}

/** Who reaches a Bot. The owner is on no list, and the whole team may have access by one row. */
export function peopleSummaryOf(details: BotShareDetails, team: readonly TeamMember[]): PeopleSummary {
  const { viewer, owner, members, generalAccess, reach } = details;
  // People on the list of an unpublished Bot get in only once it is published.
  if (reach.kind === 'private') return { people: [viewer], othersCount: 0 };
  const others = new Map<number, ShareParty>();
  const note = (person: ShareParty) => {
    if (person.userId !== null && person.userId !== viewer.userId && !others.has(person.userId))
      others.set(person.userId, person);
  };
  if (details.viewerRole !== 'owner') note(owner);
  for (const member of members) if (member.kind === 'person') note(member.person);
  if (generalAccess.kind === 'everyone')
    for (const member of team) if (!member.isViewer) note(teammateOf(member));
  const isCountKnown =
    members.every(({ kind }) => kind === 'person') && generalAccess.kind !== 'organization';
  return { people: [viewer, ...others.values()], othersCount: isCountKnown ? others.size : null };
}
