/** What can go wrong with sharing. */
export interface SharingHabits {
  /**
   * The answer to every write of an access list. `changed`: as if somebody else had just written it.
   * `unsettled` writes nothing, `unsettled-but-landed` does.
   */
  accessWrites?: 'changed' | 'unsettled' | 'unsettled-but-landed' | 'refused';
  /** A share in place is done at once, unless it takes three seconds or doesn't come about. */
  inPlaceShares?: 'slow' | 'failed' | 'ineligible';
  /** The team's administrator has turned sharing off. */
  isDisabled?: boolean;
  hasPastMeetings?: boolean;
  /** An invite to a Bot reaches nobody who is in a team. */
  refusesTeamAccounts?: boolean;
}
