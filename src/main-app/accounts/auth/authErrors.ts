import { TambDomainError } from '../../../foundation/errors/domainError.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { messages } from './messages.ts';
import { POLICY_VIOLATION_TEXT } from './signInOutcomes.ts';

/** Another change of the account has taken the place of this one. */
export class TambAuthOperationSupersededError extends TambDomainError {
  override name = 'TambAuthOperationSupersededError';

  constructor() {
    super('Authentication operation was superseded.');
  }
}

export class TambAuthSignInRequiredError extends TambDomainError {
  override name = 'TambAuthSignInRequiredError';

  constructor(texts: Texts) {
    super(texts.say(messages.signInRequired));
  }
}

export class TambAuthSignInExpiredError extends TambDomainError {
  override name = 'TambAuthSignInExpiredError';

  constructor(texts: Texts) {
    super(texts.say(messages.signInExpired));
  }
}

export class TambAuthLoginTimedOutError extends TambDomainError {
  override name = 'TambAuthLoginTimedOutError';

  constructor(texts: Texts) {
    super(texts.say(messages.loginTimedOut));
  }
}

export class TambAuthLoginUnreachableError extends TambDomainError {
  override name = 'TambAuthLoginUnreachableError';

  constructor(texts: Texts) {
    super(texts.say(messages.loginUnreachable));
  }
}

export class TambAuthSavedSignInMissingError extends TambDomainError {
  override name = 'TambAuthSavedSignInMissingError';

  constructor(texts: Texts) {
    super(texts.say(messages.savedSignInMissing));
  }
}

export class TambAuthRefreshUnavailableError extends TambDomainError {
  override name = 'TambAuthRefreshUnavailableError';
  readonly httpStatus: number;

  constructor(texts: Texts, httpStatus: number) {
    super(texts.say(messages.refreshUnavailable, { httpStatus: String(httpStatus) }));
    this.httpStatus = httpStatus;
  }
}

export class TambAuthRefreshPausedError extends TambDomainError {
  override name = 'TambAuthRefreshPausedError';

  constructor(texts: Texts) {
    super(texts.say(messages.refreshPaused));
  }
}

export class TambAuthRefreshMalformedResponseError extends TambDomainError {
  override name = 'TambAuthRefreshMalformedResponseError';

  constructor(texts: Texts) {
    super(texts.say(messages.refreshMalformed));
  }
}

export class TambAuthSelectedTeamStateError extends TambDomainError {
  override name = 'TambAuthSelectedTeamStateError';
}

export class TambQuavIdentitySessionError extends TambDomainError {
  override name = 'TambQuavIdentitySessionError';
}

export class TambQuavIdentityRefreshError extends TambQuavIdentitySessionError {
  override name = 'TambQuavIdentityRefreshError';
  readonly oauthError: string | undefined;

  constructor(oauthError: string | undefined, message: string) {
    super(message);
    this.oauthError = oauthError;
  }
}

/** The organization that manages this computer lets only some accounts sign in. */
export class SignInPolicyViolationError extends TambDomainError {
  override name = 'SignInPolicyViolationError';

  constructor() {
    super(POLICY_VIOLATION_TEXT);
  }
}

export class AuthNetworkError extends TambDomainError {
  override name = 'AuthNetworkError';

  constructor(cause: unknown, proxy: string | undefined) {
    const advice = proxy
      ? `Check that your proxy (${withoutCredentials(proxy)}) is reachable.`
      : 'If you are behind a corporate proxy, set the HTTPS_PROXY environment variable.';
    super(`Failed to reach the Mivren API. ${advice}`, { cause });
  }
}

/** Also for an address without a scheme, which no URL parser takes apart. */
const withoutCredentials = (address: string): string => address.replace(/^([a-z]+:\/\/)?.*@/i, '$1');
