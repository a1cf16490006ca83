import type { AccessCandidates, AccessPerson, AgentAccess } from '../../../contracts/host/botAccess.ts';
import { rosterPhotoUrl } from '../../../contracts/host/rosterPhotoUrl.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import type { DesktopClient } from '../transport/desktopClient.ts';

/** From the key of a photo to an address that an image can show. */
export type PhotoLookup = (key: string) => string;

export type AccessDirectory = Pick<
  AgentAccess,
  'crossTier' | 'botTeam' | 'personalBotPeople' | 'listedPeople'
> & { candidates?: AccessCandidates };

export const photoLookupOf =
  ({ initialRosterPhotoAccess }: Pick<DesktopClient, 'initialRosterPhotoAccess'>): PhotoLookup =>
  (key) =>
    rosterPhotoUrl(key, initialRosterPhotoAccess ?? undefined);

/** The same directory, with addresses in place of the keys of its photos. */
export function resolveDirectoryPhotos<Directory extends AccessDirectory>(
  directory: Directory,
  lookup: PhotoLookup | null | undefined,
): Directory {
  if (!lookup) return directory;
  const team = <Team extends { iconPhoto: string | null }>(record: Team): Team => ({
    ...record,
    iconPhoto: record.iconPhoto && lookup(record.iconPhoto),
  });
  const people = (records: AccessPerson[]) =>
    records.map((record) => ({ ...record, avatarPhoto: record.avatarPhoto && lookup(record.avatarPhoto) }));

  const { crossTier, botTeam, personalBotPeople, listedPeople, candidates } = directory;
  return {
    ...directory,
    ...withoutAbsent({
      crossTier: crossTier && {
        ...crossTier,
        organization: crossTier.organization && team(crossTier.organization),
        teams: crossTier.teams.map(team),
      },
      botTeam: botTeam && { ...botTeam, team: team(botTeam.team), people: people(botTeam.people) },
      personalBotPeople: personalBotPeople && people(personalBotPeople),
      listedPeople: listedPeople && people(listedPeople),
      candidates: candidates && {
        ...candidates,
        people: people(candidates.people),
        teams: candidates.teams.map(team),
        ...(candidates.botTeam && { botTeam: { people: people(candidates.botTeam.people) } }),
      },
    }),
  };
}
