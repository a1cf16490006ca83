import { isUnknownRecord } from '../../foundation/validate/records.ts';

/** The field, beside a call's own arguments, for the account that its page shows. */
export const SHOWN_ACCOUNT = 'shownAccount';

/** Returns only the call's own arguments, since some calls allow no further field. */
export function withoutShownAccount(payload: unknown): unknown {
  if (!isUnknownRecord(payload)) return payload;
  const { [SHOWN_ACCOUNT]: _, ...args } = payload;
  return args;
}
