/** What can go wrong with sharing. */
export interface SharingHabits {
  /**
   * The answer to every write of an access list. `changed`: as if somebody else had just written it.
   * `unsettled` writes nothing, `unsettled-but-landed` does.
   */
  accessWrites?: 'changed' | 'unsettled' | 'unsettled-but-landed' | 'refused';
  /**
   * Sharing in place succeeds at once when this is left out, and after three seconds when `slow`. Otherwise it fails.
   */
  inPlaceShares?: 'slow' | 'failed' | 'ineligible';
  /** The team's administrator has turned sharing off. */
  isDisabled?: boolean;
  hasPastMeetings?: boolean;
  /** People who are in a team can't take invites to Bots. */
  refusesTeamAccounts?: boolean;
}
