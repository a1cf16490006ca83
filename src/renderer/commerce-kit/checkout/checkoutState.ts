import type {
  AttachAnswer,
  AttachRequest,
  BillingAddress,
  SetupAction,
} from '../../client/credits/prepaid.ts';
import type { Clock } from '../../../foundation/clock.ts';
import type { CheckoutSnapshot } from '../client/checkoutHandle.ts';
import type { Cart, CheckoutPath, PaymentChoice, Totals } from '../client/checkoutPath.ts';
import type { ZellMoneyLinkRequest } from '../client/commerceEdge.ts';
import type { PlanSelection } from '../client/subscriptionRows.ts';
import type { Attempt } from './attempt.ts';
import type { BusinessDetails } from './businessDetails.ts';
import type { CheckoutFailure } from './refusals.ts';

export type TaxEstimate =
  { status: 'pending' } | { status: 'ready'; estimate: Totals } | { status: 'error'; error: CheckoutFailure };

export interface CheckoutState extends CheckoutSnapshot {
  status:
    | 'idle'
    | 'mintingCart'
    | 'cartReady'
    | 'submitting'
    | 'requiresAction'
    | 'polling'
    | 'succeeded'
    | 'failed';
  selections: readonly PlanSelection[];
  cart: Cart | undefined;
  /** Counts the carts. */
  cartRevision: number;
  taxInclusive: boolean;
  taxEstimate: TaxEstimate | undefined;
  billingAddress: BillingAddress | undefined;
  billingEmail: string | undefined;
  collectBillingEmail: boolean;
  businessDetails: BusinessDetails | undefined;
  /** Pressed before the cart was there. */
  submitQueued: boolean;
  /** What the buyer has to correct or to look at before the payment can go. */
  submitRefused: CheckoutFailure | undefined;
  chargeSubmitted: boolean;
  /** The app store asks the buyer. */
  inAppPurchasePending: boolean;
  /** Whether the payment goes on from the button, or from what the buyer was asked. */
  inFlightFrom: 'confirm' | 'action' | undefined;
  /** The totals that the buyer has agreed to, if they were quoted for the payment method's address. */
  quotedCharge: Totals | undefined;
  purchaseId: string | undefined;
  error: CheckoutFailure | undefined;
  /** With this, another page can go on with the payment. */
  redirectResume: Attempt | undefined;
}

export type CheckoutInput =
  /** Makes the cart, or another one. Goes on with a payment that was resumed. */
  | { type: 'start' }
  | {
      type: 'bill';
      billingAddress?: BillingAddress | undefined;
      billingEmail?: string;
      businessDetails?: BusinessDetails;
    }
  | { type: 'confirm'; payment: PaymentChoice }
  /** Lets the app store ask for the money. */
  | { type: 'buy-in-app' }
  /** Does what the failure's `recovery` says. */
  | { type: 'retry' }
  /** The buyer is back from where something had to be confirmed. */
  | { type: 'return'; setupIntentId?: string }
  /** They may have confirmed it meanwhile. */
  | { type: 'check' }
  /** From a page that knows the purchase alone. */
  | { type: 'resume'; purchaseId: string }
  | { type: 'cancel' };

/**
 * `unfinished`: the buyer is elsewhere, and will come back. `declined`: they have not confirmed, as far as this page
 * knows.
 */
export type ActionOutcome = 'done' | 'declined' | 'unfinished' | 'refused' | 'unhandled';

export interface CheckoutOptions {
  path: CheckoutPath;
  selections: readonly PlanSelection[];
  /** Such as "STRIPE", "PAYPAL" or "ZELL_MONEY". */
  platform: string;
  teamId?: string;
  /** An offer that the buyer has seen, and that no other may silently replace. */
  preparedSession?: { expiresAt: number };
  collectBillingEmail?: boolean;
  /** For a new payment method; true when left out. */
  requiresBillingAddress?: boolean;
  returnUrl?: string;
  /** Claims the right to pay. False while another checkout has it. */
  claimPayment(): boolean;
  attachPaymentMethod(request: AttachRequest): Promise<AttachAnswer>;
  handleAction?(action: SetupAction): Promise<ActionOutcome>;
  linkZellMoney?(request: ZellMoneyLinkRequest): Promise<AttachAnswer | { kind: 'stalled' }>;
  /** Shows the buyer where to approve. */
  openApproval?(action: SetupAction): void;
  /** Gives the store's proof of the payment, or nothing when the buyer has declined. */
  buyInApp?(purchase: { cart: Cart; selections: readonly PlanSelection[] }): Promise<string | undefined>;
  writeBusinessDetails?(
    request: { platform: string; paymentMethodId: string; teamId?: string } & BusinessDetails,
  ): Promise<void>;
  estimateTax?(request: { cartId: string; billingAddress: BillingAddress }): Promise<Totals | undefined>;
  /** A payment that another page has begun. */
  resume?: Attempt | undefined;
  clock?: Clock;
}
