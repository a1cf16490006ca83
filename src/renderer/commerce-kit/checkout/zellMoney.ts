import type { Clock } from '../../../foundation/clock.ts';
import { type AttachAnswer, type SetupAction, ZellMoneyApproval } from '../../client/credits/prepaid.ts';
import { CommerceBusinessError } from '../businessError.ts';
import { isRefusal } from './refusals.ts';
import type { createWakes } from './wakes.ts';

const WINDOW_MS = 10 * 60_000;
/** Most people approve at once. */
const FIRST_PHASE_MS = 60_000;
const [SOON_MS, LATER_MS] = [2000, 5000];

const unanswered = (message: string) =>
  new CommerceBusinessError('TRANSPORT_FAILURE', message, { retriable: true });

/** Has the owner of a Zell Money account approve it as a payment method, and gives its id. */
export async function linkZellMoney(deps: {
  /** The same request until it is answered; with an exchange's id, it asks what became of that. */
  ask(exchangeId: string): Promise<AttachAnswer | { kind: 'stalled' }>;
  open(action: SetupAction): void;
  wakes: Pick<ReturnType<typeof createWakes>, 'next'>;
  /** When the cart or its session runs out. */
  offerEndsAt: number;
  signal: AbortSignal;
  clock: Clock;
}): Promise<string> {
  const { ask, open, wakes, signal, clock } = deps;
  const first = await ask('');
  signal.throwIfAborted();
  if (first.kind === 'stalled') throw unanswered('Zell Money did not answer the link');
  if (first.kind === 'attached') return first.paymentMethodId;
  const { action } = first;
  if (action.kind !== ZellMoneyApproval) throw unanswered(`ZELL_MONEY link answered a ${action.kind} action`);
  open(action);

  const startedAt = clock.now();
  const deadline = Math.min(startedAt + WINDOW_MS, deps.offerEndsAt);
  let lost: unknown;
  for (;;) {
    const periodMs = clock.now() - startedAt < FIRST_PHASE_MS ? SOON_MS : LATER_MS;
    const isBack = (await wakes.next(signal, periodMs)) === 'return';
    const isLate = clock.now() >= deadline;
    let answer;
    try {
      answer = await ask(action.exchangeId);
    } catch (error) {
      if (isRefusal(error) || isBack || isLate) throw error;
      lost = error;
      continue;
    }
    signal.throwIfAborted();
    if (answer.kind === 'attached') return answer.paymentMethodId;
    if (answer.kind === 'stalled') {
      if (isBack || isLate) throw unanswered('Zell Money did not answer the link poll');
    } else if (isBack)
      throw (
        lost ??
        new CommerceBusinessError('ZELL_MONEY_NOT_APPROVED', 'the buyer came back without approving', {
          retriable: true,
        })
      );
    else if (isLate)
      throw new CommerceBusinessError(
        'ZELL_MONEY_APPROVAL_TIMED_OUT',
        'the Zell Money approval was not completed in time',
        { retriable: true },
      );
  }
}
