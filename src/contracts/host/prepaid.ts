import type { AccountScope } from '../../foundation/model/accounts/accountScope.ts';
import { flag, positiveInteger, wholeNumber } from '../../foundation/validate/namedValidators.ts';
import { type Checked, rpcNullable, rpcObject } from '../../foundation/validate/rpcValidator.ts';
import { rpcVariants } from '../../foundation/validate/rpcVariants.ts';

/** Account whose credits pay: the user's own or a team's. */
export const wallet = rpcVariants('kind', { personal: {}, team: { teamId: positiveInteger } });
export type Wallet = Checked<typeof wallet>;

const wholeCents = wholeNumber('non-negative whole cents', 0);
const int32Dollars = wholeNumber('non-negative int32 dollars', 0, 2 ** 31 - 1);

export const hardLimit = rpcObject({ hardLimit: int32Dollars, noUsageBasedAllowed: flag });
export type HardLimit = Checked<typeof hardLimit>;

/** Buys credits by itself when less than the threshold is left. Null is no rule. */
export const autoTopUpRule = rpcNullable(
  rpcObject({ enabled: flag, thresholdCents: wholeCents, topUpAmountCents: wholeCents }),
);
export type AutoTopUpRule = Checked<typeof autoTopUpRule>;

export interface PrepaidSettings {
  prepaid: { eligible: boolean; spentThisMonthCents: number | null; autoTopUp: AutoTopUpRule };
  hardLimit: HardLimit;
}

export interface PrepaidRefusal {
  kind: 'refused';
  code:
    | 'PAYMENT_METHOD_REQUIRED'
    | 'FAILED_PRECONDITION'
    | 'INVALID_ARGUMENT'
    | 'PERMISSION_DENIED'
    | 'UNAVAILABLE';
  message?: string;
}

/** What a page needs to speak with the partner who holds the credits. */
export interface CommerceCredential {
  token: string;
  edgeBaseUrl: string;
  expiresAtMs: number;
  wallet: Wallet;
  accountScope: AccountScope;
}

export type CommerceBearer =
  | { ok: true; credential: CommerceCredential }
  | {
      ok: false;
      refusal:
        | 'interactive-only'
        | 'not-configured'
        | 'not-linked'
        | 'rate-limited'
        | 'unavailable'
        | 'failed';
      detail: string | null;
    };
