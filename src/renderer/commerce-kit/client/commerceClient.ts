import type {
  AddressSuggestion,
  AttachAnswer,
  AttachRequest,
  BillingInformation,
  ReadObserver,
  ReadSnapshot,
  SavedPaymentMethod,
} from '../../client/credits/prepaid.ts';
import { CommerceBusinessError } from '../businessError.ts';
import { closeReadClient, createReadClient } from '../wallet/readClient.ts';
import { createReadObserver } from '../wallet/readObserver.ts';
import { endsOffer } from '../checkout/refusals.ts';
import {
  type CheckoutEvent,
  type CheckoutHandle,
  type CheckoutMachine,
  type CheckoutSnapshot,
  createCheckoutHandle,
  createPaymentClaim,
} from './checkoutHandle.ts';
import type { CheckoutPath, PurchaseAnswer } from './checkoutPath.ts';
import type {
  AddressRequest,
  AddressSearch,
  CancelAnswer,
  CheckoutSession,
  CommerceEdge,
  PaymentMethodsRequest,
  ReinstateAnswer,
  RenewalAnswer,
  RenewalRequest,
} from './commerceEdge.ts';
import { createHeldPlans } from './heldPlans.ts';
import {
  type BrowseRequest,
  browseKey,
  browseRequestOf,
  checkoutSessionKey,
  type CheckoutSessionRequest,
  checkoutSessionRequestOf,
  type RequestDefaults,
} from './requests.ts';
import {
  changesAfter,
  noChanges,
  type PlanSelection,
  type SkuPricing,
  shownRows,
  type SubscriptionChanges,
  type SubscriptionRow,
} from './subscriptionRows.ts';

const STALE_MS = 30_000;
const SESSION_MARGIN_MS = 60_000;

export interface PlanChange {
  answer: PurchaseAnswer;
  /** The subscription that was to change. */
  subscriptionId: string;
  selection: PlanSelection & { skuPricing?: SkuPricing };
  cart: { changeSkuTiming?: string; catalogVersion?: string };
  platform: string;
}

/** Catalog, checkout, subscriptions and payment methods of one account. */
export interface CommerceClient {
  readonly capabilities: { authed: boolean };
  readonly edge: CommerceEdge;
  browse(request?: Partial<BrowseRequest>): Promise<unknown>;
  observeSubscriptions(): ReadObserver<readonly SubscriptionRow[]>;
  observePaymentMethods(request: PaymentMethodsRequest): ReadObserver<readonly SavedPaymentMethod[]>;
  /** Resolves once the list is read again, as do the two below. */
  attachPaymentMethod(request: AttachRequest & PaymentMethodsRequest): Promise<AttachAnswer>;
  readonly servesPaymentMethodChanges: boolean;
  setDefaultPaymentMethod(request: AddressRequest): Promise<void>;
  removePaymentMethod(request: AddressRequest): Promise<void>;
  readonly servesFailedRenewals: boolean;
  payFailedRenewal(request: RenewalRequest): Promise<RenewalAnswer>;
  readonly servesStripePublishableKey: boolean;
  observeStripePublishableKey(): ReadObserver<string>;
  readonly servesPaymentMethodBillingAddress: boolean;
  observePaymentMethodBillingAddress(request: AddressRequest): ReadObserver<BillingInformation>;
  setPaymentMethodBillingAddress(request: AddressRequest & BillingInformation): Promise<void>;
  readonly servesAddressSearch: boolean;
  searchAddresses(request: AddressSearch): Promise<readonly AddressSuggestion[]>;
  observeCheckoutSession(request?: Partial<CheckoutSessionRequest>): CheckoutSessionObserver;
  startCheckout<Snapshot extends CheckoutSnapshot, Event extends CheckoutEvent>(
    start: (claimPayment: () => boolean) => CheckoutMachine<Snapshot, Event>,
    options: { claimsPayment: boolean; sessionToken?: string },
  ): CheckoutHandle<Snapshot, Event>;
  cancelSubscription(request: { subscriptionId: string }): Promise<CancelAnswer>;
  reinstateSubscription(request: {
    subscriptionId: string;
    paymentMethodId?: string;
  }): Promise<ReinstateAnswer>;
  /** Shows a plan that was changed, until the service does. */
  recordSwitch(change: PlanChange): void;
  refuseHeldPlans(
    path: CheckoutPath,
    purchase: { selections: readonly PlanSelection[]; teamId?: string },
  ): CheckoutPath;
  /** From now on, what is shown is read again when the window gets the focus. */
  mount(): void;
  dispose(): void;
}

export interface CheckoutSessionObserver extends Omit<ReadObserver<CheckoutSession>, 'getSnapshot'> {
  getSnapshot(): ReadSnapshot<CheckoutSession> & { isRejected: boolean };
}

export function createCommerceClient({
  edge,
  ...defaults
}: RequestDefaults & { edge: CommerceEdge }): CommerceClient {
  const queries = createReadClient({ staleMs: STALE_MS });
  const payments = createPaymentClaim();
  const rejectedTokens = new Set<string>();
  const rejectionListeners = new Set<() => void>();
  const answers = new Map<string, readonly SubscriptionRow[]>();
  let changes: SubscriptionChanges = noChanges;

  const subscriptionQueries = () => queries.getQueryCache().findAll({ queryKey: ['subscriptions'] });
  const cachedRows = () => [...answers.values()].flat();
  const rowOf = (id: string) => cachedRows().find(({ subscriptionId }) => subscriptionId === id);
  const heldPlans = createHeldPlans(cachedRows);
  const publish = (next: SubscriptionChanges) => {
    changes = next;
    for (const { queryHash, queryKey } of subscriptionQueries()) {
      const rows = answers.get(queryHash);
      if (rows) queries.setQueryData(queryKey, shownRows(rows, changes));
    }
  };
  const invalidate = (...names: string[]) =>
    names.forEach((name) => void queries.invalidateQueries({ queryKey: [name] }));
  /** Also after a failure: the service may have done it. */
  const changeMethods = async <T>(change: Promise<T> | undefined): Promise<T> => {
    if (!change) throw notServed('a change of payment methods');
    try {
      return await change;
    } finally {
      await queries.invalidateQueries({ queryKey: ['payment-methods'] });
    }
  };
  const notServed = (what: string) =>
    new CommerceBusinessError('UNIMPLEMENTED', `${what} is not available on this edge`, { retriable: false });
  const without = <Value>(all: ReadonlyMap<string, Value>, id: string) => {
    const left = new Map(all);
    left.delete(id);
    return left;
  };

  return {
    capabilities: edge.capabilities,
    edge,
    servesPaymentMethodChanges: Boolean(edge.setDefaultPaymentMethod && edge.removePaymentMethod),
    servesFailedRenewals: edge.payFailedRenewal !== undefined,
    servesStripePublishableKey: edge.getStripePublishableKey !== undefined,
    servesPaymentMethodBillingAddress: edge.getPaymentMethodBillingAddress !== undefined,
    servesAddressSearch: edge.searchAddresses !== undefined,

    browse(given = {}) {
      const request = browseRequestOf(defaults, given);
      return queries.fetchQuery({ queryKey: browseKey(request), queryFn: () => edge.browse(request) });
    },
    observeSubscriptions: () =>
      createReadObserver<readonly SubscriptionRow[]>(queries, {
        queryKey: ['subscriptions'],
        async queryFn() {
          const rows = await edge.getSubscriptions();
          const allHashes = subscriptionQueries().map(({ queryHash }) => queryHash);
          const hash = JSON.stringify(['subscriptions']);
          answers.set(hash, rows);
          changes = changesAfter(changes, { hash, rows, allHashes });
          return shownRows(rows, changes);
        },
      }),
    observePaymentMethods: ({ provider, teamId }) =>
      createReadObserver<readonly SavedPaymentMethod[]>(queries, {
        queryKey: ['payment-methods', provider, teamId ?? ''],
        queryFn: () => edge.listPaymentMethods({ provider, ...(teamId && { teamId }) }),
      }),
    attachPaymentMethod: (request) => changeMethods(edge.attachPaymentMethod(request)),
    setDefaultPaymentMethod: (request) => changeMethods(edge.setDefaultPaymentMethod?.(request)),
    removePaymentMethod: (request) => changeMethods(edge.removePaymentMethod?.(request)),
    async payFailedRenewal(request) {
      if (!edge.payFailedRenewal) throw notServed('paying a renewal');
      const answer = await edge.payFailedRenewal(request);
      if (answer.kind === 'paid') invalidate('subscriptions', 'invoices');
      return answer;
    },
    observeStripePublishableKey: () =>
      createReadObserver<string>(queries, {
        queryKey: ['publishable-key'],
        async queryFn() {
          if (!edge.getStripePublishableKey) throw notServed('card entry');
          return edge.getStripePublishableKey();
        },
      }),
    observePaymentMethodBillingAddress: (request) =>
      createReadObserver<BillingInformation>(queries, {
        queryKey: [
          'payment-methods',
          'billing-address',
          request.provider,
          request.paymentMethodId,
          request.teamId ?? '',
        ],
        async queryFn() {
          if (!edge.getPaymentMethodBillingAddress) throw notServed('a billing address');
          return edge.getPaymentMethodBillingAddress(request);
        },
      }),
    setPaymentMethodBillingAddress: (request) =>
      changeMethods(edge.setPaymentMethodBillingAddress?.(request)),
    async searchAddresses(request) {
      if (!edge.searchAddresses) throw notServed('a search for addresses');
      const search = edge.searchAddresses;
      const queryKey = ['address-typeahead', request.regionCode, request.query];
      return queries.fetchQuery({ queryKey, queryFn: () => search(request) });
    },
    observeCheckoutSession(given = {}) {
      const request = checkoutSessionRequestOf(defaults, given);
      const session = createReadObserver<CheckoutSession>(queries, {
        queryKey: checkoutSessionKey(request),
        queryFn: () => edge.createCheckoutSession(request),
        // A session that runs out while somebody chooses would be refused at the till.
        refetchInterval({ state }) {
          if (!state.data) return false;
          const leftMs = state.data.expiresAt - SESSION_MARGIN_MS - Date.now();
          return leftMs > 0 ? leftMs : SESSION_MARGIN_MS;
        },
      });
      let last: ReturnType<CheckoutSessionObserver['getSnapshot']> | undefined;
      let lastRead: ReadSnapshot<CheckoutSession> | undefined;
      return {
        ...session,
        subscribe(listener) {
          const stop = session.subscribe(listener);
          rejectionListeners.add(listener);
          return () => {
            rejectionListeners.delete(listener);
            stop();
          };
        },
        getSnapshot() {
          const read = session.getSnapshot();
          const isRejected = read.data !== undefined && rejectedTokens.has(read.data.sessionToken);
          if (!last || lastRead !== read || last.isRejected !== isRejected) last = { ...read, isRejected };
          lastRead = read;
          return last;
        },
      };
    },

    startCheckout(start, { claimsPayment, sessionToken }) {
      if (!claimsPayment) return start(() => true);
      let hasSucceeded = false;
      return createCheckoutHandle(start, {
        payments,
        onChange({ status, error }) {
          if (status === 'succeeded' && !hasSucceeded) {
            hasSucceeded = true;
            invalidate(
              'payment-methods',
              'subscriptions',
              'legacy-subscriptions',
              'invoices',
              'billing-info',
            );
          }
          if (status !== 'failed' || !sessionToken || !error || !endsOffer(error.code)) return;
          rejectedTokens.add(sessionToken);
          for (const listener of [...rejectionListeners]) listener();
        },
      });
    },

    async cancelSubscription(request) {
      const answer = await edge.cancelSubscription(request);
      if (answer.kind === 'store-managed') return answer;
      const { subscriptionId: id } = request;
      const row = rowOf(id);
      const earlier = changes.cancellations.get(id);
      const switchedAwayIds = new Set(changes.switchedAwayIds);
      switchedAwayIds.delete(id);
      publish({
        ...changes,
        switchedAwayIds,
        plannedChanges: without(changes.plannedChanges, id),
        reinstatements: without(changes.reinstatements, id),
        cancellations: new Map(changes.cancellations).set(id, {
          effectiveAt: answer.effectiveAt,
          ended: answer.ended === true,
          pendingReplacementId: earlier?.pendingReplacementId ?? row?.supersededBySubscriptionId,
          cancelledScheduledChange:
            earlier?.cancelledScheduledChange ??
            changes.plannedChanges.get(id)?.change ??
            row?.scheduledChange,
        }),
      });
      return answer;
    },

    async reinstateSubscription(request) {
      if (!edge.reinstateSubscription) throw notServed('reinstating a subscription');
      const answer = await edge.reinstateSubscription(request);
      if (answer.kind !== 'reinstated') return answer;
      if (request.paymentMethodId) invalidate('payment-methods');
      const { subscriptionId: id } = request;
      const { pendingReplacementId, cancelledScheduledChange } = changes.cancellations.get(id) ?? {};
      const switchedAwayIds = new Set(changes.switchedAwayIds);
      switchedAwayIds.delete(id);
      publish({
        ...changes,
        switchedAwayIds,
        plannedChanges: without(changes.plannedChanges, id),
        cancellations: without(changes.cancellations, id),
        reinstatements: new Map(changes.reinstatements).set(id, {
          renewsAt: answer.renewsAt,
          pendingReplacementId,
          cancelledScheduledChange,
          caughtUp: new Set(),
        }),
      });
      return answer;
    },

    recordSwitch({ answer, subscriptionId: id, selection, cart, platform }) {
      if (answer.status !== 'SUCCEEDED') return;
      void queries.resetQueries({ queryKey: ['checkout-session'] });
      const row = rowOf(id);
      const { subscriptionId: newId = id, effectiveAt } = answer;
      if (newId !== id) {
        const successor: SubscriptionRow = {
          subscriptionId: newId,
          status: 'ACTIVE',
          items: [selection],
          components: selection.skuPricing?.grants ?? [],
          catalogVersion: cart.catalogVersion ?? '',
          billingPlatform: platform,
          startsAt: Date.now(),
          supersedesSubscriptionId: id,
        };
        const planSwitch = { successor, supersededIds: [id], caughtUp: new Set<string>() };
        publish({
          ...changes,
          switches: new Map(changes.switches).set(newId, planSwitch),
          switchedAwayIds: new Set([...changes.switchedAwayIds, id]),
        });
        return;
      }
      if (cart.changeSkuTiming !== 'SCHEDULED' || effectiveAt === undefined) {
        publish({ ...changes, plannedChanges: without(changes.plannedChanges, id) });
        invalidate('subscriptions');
        return;
      }
      const reinstatement = changes.reinstatements.get(id);
      publish({
        ...changes,
        plannedChanges: new Map(changes.plannedChanges).set(id, {
          change: { ...selection, effectiveAt },
          heldRow: row,
          caughtUp: new Set(),
        }),
        reinstatements: reinstatement
          ? new Map(changes.reinstatements).set(id, { ...reinstatement, cancelledScheduledChange: undefined })
          : changes.reinstatements,
      });
    },
    refuseHeldPlans: heldPlans.guard,
    mount: () => queries.mount(),
    dispose: () => closeReadClient(queries),
  };
}
