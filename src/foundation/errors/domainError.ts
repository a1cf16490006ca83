/** The base of the app's own typed exceptions. A subclass sets its `name`, by which it is known in reports. */
export class TambDomainError extends Error {
  override name = 'TambDomainError';
  /** It ends work that nobody waits for any more, so it is never reported. */
  readonly isExpected: boolean = false;
}

export class TambSelectedTeamSecretScopeRequiredError extends TambDomainError {
  override name = 'TambSelectedTeamSecretScopeRequiredError';

  constructor() {
    super('Selected team secret requires an active saved account');
  }
}
