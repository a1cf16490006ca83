/** A payment method in the user's wallet, to fund a virtual card. */
export interface WalletPaymentMethod {
  id: string;
  name: string;
  isDefault: boolean;
  kind: 'card' | 'bank_account';
  brand?: string;
  last4?: string;
  expMonth?: number;
  expYear?: number;
  /** Absent when it can be used. */
  ineligibleReason?: string;
}

export type PaymentMethodsAnswer =
  | { status: 'ok'; paymentMethods: WalletPaymentMethod[]; unavailableCount: number }
  | { status: 'needs_auth' | 'account_closed' | 'unavailable' };

/** What comes before an approval: nothing, or the page on which the user confirms it with a passkey. */
export type SpendApprovalStart =
  | { status: 'not_required' | 'needs_enrollment' | 'expired' }
  | {
      status: 'challenge';
      ceremonyId: string;
      challengeId: string;
      ceremonyPath: string;
      ceremonyToken: string;
    };

export type VirtualCardAnswer =
  /** The box names no spend request. With an `approvalUrl`, the user finishes on the wallet's own page. */
  | { status: 'approved'; spendRequestId?: string; approvalUrl?: string }
  | { status: 'denied' | 'needs_auth' | 'needs_enrollment' | 'expired' }
  | { status: 'needs_passkey'; enrolledCredentialIds: string[] }
  | { status: 'failed'; message: string };
