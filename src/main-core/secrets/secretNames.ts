import { isOneOf } from '../../foundation/validate/records.ts';

/** The active account's credentials. What is stored under these names belongs to an account. */
export const ACCESS_TOKEN_SECRET = 'access-token';
export const REFRESH_TOKEN_SECRET = 'refresh-token';
export const SELECTED_TEAM_SECRET = 'selected-team';

export const accountSecretNames = [ACCESS_TOKEN_SECRET, REFRESH_TOKEN_SECRET, SELECTED_TEAM_SECRET] as const;

export type AccountSecretName = (typeof accountSecretNames)[number];

export const LOCAL_FILES_KEY_SECRET = 'local-files-key';

export const isAccountSecret = (name: string): name is AccountSecretName => isOneOf(accountSecretNames, name);
