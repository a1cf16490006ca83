import { TambDomainError } from '../../../foundation/errors/domainError.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { messages } from './messages.ts';
import { POLICY_VIOLATION_TEXT } from './signedOutTexts.ts';

/** For failures that the user gets to read. */
const failureSaying = (message: MessageId) =>
  class extends TambDomainError {
    constructor(texts: Texts) {
      super(texts.say(message));
    }
  };

/** Another change of the account has taken the place of this one. */
export class TambAuthOperationSupersededError extends TambDomainError {
  override name = 'TambAuthOperationSupersededError';

  constructor() {
    super('Authentication operation was superseded.');
  }
}

export class TambAuthSignInRequiredError extends failureSaying(messages.signInRequired) {
  override name = 'TambAuthSignInRequiredError';
}

export class TambAuthSignInExpiredError extends failureSaying(messages.signInExpired) {
  override name = 'TambAuthSignInExpiredError';
}

export class TambAuthLoginTimedOutError extends failureSaying(messages.loginTimedOut) {
  override name = 'TambAuthLoginTimedOutError';
}

export class TambAuthLoginUnreachableError extends failureSaying(messages.loginUnreachable) {
  override name = 'TambAuthLoginUnreachableError';
}

export class TambAuthSavedSignInMissingError extends failureSaying(messages.savedSignInMissing) {
  override name = 'TambAuthSavedSignInMissingError';
}

export class TambAuthRefreshUnavailableError extends TambDomainError {
  override name = 'TambAuthRefreshUnavailableError';
  readonly httpStatus: number;

  constructor(texts: Texts, httpStatus: number) {
    super(texts.say(messages.refreshUnavailable, { httpStatus: String(httpStatus) }));
    this.httpStatus = httpStatus;
  }
}

export class TambAuthRefreshPausedError extends failureSaying(messages.refreshPaused) {
  override name = 'TambAuthRefreshPausedError';
}

export class TambAuthRefreshMalformedResponseError extends failureSaying(messages.refreshMalformed) {
  override name = 'TambAuthRefreshMalformedResponseError';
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

/** Removes name and password, also from an address without a scheme, which no URL parser takes apart. */
const withoutCredentials = (address: string): string => address.replace(/^([a-z]+:\/\/)?.*@/i, '$1');
