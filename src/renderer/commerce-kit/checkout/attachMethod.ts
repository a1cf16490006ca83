import {
  type AttachAnswer,
  type AttachRequest,
  type SetupAction,
  ZellMoneyApproval,
} from '../../client/credits/prepaid.ts';
import type { Attempt } from './attempt.ts';
import type { ActionOutcome } from './checkoutState.ts';
import { refusal } from './refusals.ts';

const MOST_ROUNDS = 5;

/** Saves a new payment method under one key, however often its owner is asked meanwhile, and gives its id. */
export async function attachMethod(
  own: Attempt,
  deps: {
    requiresBillingAddress: boolean;
    attach(request: AttachRequest): Promise<AttachAnswer>;
    /** Asks the owner. */
    act(action: SetupAction): Promise<ActionOutcome>;
    noteRounds(rounds: number): void;
    /** Resolves once the owner is back from where they confirm. */
    comeBack(): Promise<unknown>;
    /** Called before the request is sent again. */
    goOn(rounds: number): Promise<void>;
  },
): Promise<string> {
  const { paymentMethodId, attachKey, billingAddress, billingEmail, businessDetails } = own;
  if (!billingAddress && deps.requiresBillingAddress)
    throw refusal('ADDRESS_REQUIRED', 'the new payment method carries no billing address', false);
  const request = {
    paymentMethodId,
    idempotencyKey: attachKey,
    ...businessDetails,
    ...(billingAddress && { billingAddress }),
    ...(billingEmail && { billingEmail }),
  };
  let { rounds } = own;
  let isAway = false;
  for (;;) {
    const answer = await deps.attach(request);
    if (answer.kind === 'attached') return answer.paymentMethodId;
    if (answer.action.kind === ZellMoneyApproval)
      throw refusal('TRANSPORT_FAILURE', 'a token attach answered an Zell Money approval');
    // A buyer who comes back without having confirmed still has the same question to answer.
    if (!isAway) {
      rounds++;
      if (rounds > MOST_ROUNDS) throw refusal('TOO_MANY_ACTIONS', 'the buyer was asked too often');
      deps.noteRounds(rounds);
      const outcome = await deps.act(answer.action);
      if (outcome === 'declined')
        throw refusal('ACTION_UNSETTLED', 'the buyer has not confirmed the payment method');
      isAway = outcome === 'unfinished';
    }
    if (isAway) await deps.comeBack();
    await deps.goOn(rounds);
  }
}
