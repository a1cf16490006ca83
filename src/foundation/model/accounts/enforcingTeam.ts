/** A team whose privacy setting lets no box store its members' data. */
export interface EnforcingTeam {
  teamId: number;
  teamName: string;
  teamSlug: string | null;
}
