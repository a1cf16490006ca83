import { isUnknownRecord } from '../../foundation/validate/records.ts';

/** Beside a call's own arguments: the account that its page shows. */
export const SHOWN_ACCOUNT = 'shownAccount';

/** What is left are the call's own, some of which may hold no further field. */
export function withoutShownAccount(payload: unknown): unknown {
  if (!isUnknownRecord(payload)) return payload;
  const { [SHOWN_ACCOUNT]: _, ...args } = payload;
  return args;
}
