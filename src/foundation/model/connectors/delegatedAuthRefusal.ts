import { isOneOf } from '../../validate/records.ts';

/** The code under which the host refuses to lend an account to a Bot. The refusal's text is the reason. */
export const DELEGATED_AUTH_REFUSED = 'orvo-bot-delegated-auth/refused';

const REFUSALS = [
  'admin_disabled',
  'warning_outdated',
  'has_service_account',
  'not_single_server',
  'not_hosted_oauth',
  'plugin_not_allowed',
  'static_credential',
  'no_server_url',
  'no_login',
  'settings_changed',
  'details_unresolved',
  'failed',
] as const;
export type DelegatedAuthRefusal = (typeof REFUSALS)[number];

/** A reason that isn't known is a failure like any other. */
export const delegatedAuthRefusalOf = (reason: string): DelegatedAuthRefusal =>
  isOneOf(REFUSALS, reason) ? reason : 'failed';

/**
 * The version of the warning that users get before they lend their account. The backend refuses those who have read an
 * older one.
 */
export const LENDING_WARNING_VERSION = 1;
