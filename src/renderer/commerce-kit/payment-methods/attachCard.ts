import type { AttachAnswer, AttachRequest } from '../../client/payments/prepaid.ts';
import { CommerceBusinessError } from '../businessError.ts';
import type { SetupHandler } from './setupHandler.ts';

/** A card that is never satisfied would ask its owner for ever. */
const MOST_ROUNDS = 5;

const isLost = (error: unknown) =>
  error instanceof CommerceBusinessError && error.code === 'TRANSPORT_FAILURE';

/** Saves a new card once, however often the request has to go, and gives its id. */
export async function attachCard(
  card: Omit<AttachRequest, 'idempotencyKey'>,
  deps: {
    attach(request: AttachRequest): Promise<AttachAnswer>;
    handler: Pick<SetupHandler, 'handleAction'>;
    /** The owner is asked something. */
    onAction(): void;
  },
): Promise<string> {
  const request = { ...card, idempotencyKey: crypto.randomUUID() };
  const send = () => deps.attach(request);
  for (let round = 0; round < MOST_ROUNDS; round++) {
    const answer = await send().catch((error: unknown) => {
      if (!isLost(error)) throw error;
      return send();
    });
    if (answer.kind === 'attached') return answer.paymentMethodId;
    deps.onAction();
    await deps.handler.handleAction(answer.action);
  }
  throw new CommerceBusinessError('TOO_MANY_ACTIONS', 'The card asked its owner too often', {
    retriable: true,
  });
}
