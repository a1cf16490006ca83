import type { AttachAnswer, AttachRequest, SetupAction } from '../../client/credits/prepaid.ts';
import { CommerceBusinessError } from '../businessError.ts';
import type { SetupHandler } from './setupHandler.ts';

/** A card that is never satisfied would ask its owner for ever. */
const MOST_ROUNDS = 5;

const isLost = (error: unknown) =>
  error instanceof CommerceBusinessError && error.code === 'TRANSPORT_FAILURE';

interface ActionRequired {
  kind: 'action-required';
  action: SetupAction;
}

interface OwnerDeps {
  handler: Pick<SetupHandler, 'handleAction'>;
  /** The owner is asked something. */
  onAction(): void;
}

/** Sends one request, the same each time, until the card's owner has confirmed all that it takes. */
export async function sendUntilConfirmed<Answer extends { kind: string }>(
  send: () => Promise<Answer | ActionRequired>,
  { handler, onAction }: OwnerDeps,
): Promise<Exclude<Answer, ActionRequired>> {
  const isAction = (answer: Answer | ActionRequired): answer is ActionRequired =>
    answer.kind === 'action-required';
  for (let round = 0; round < MOST_ROUNDS; round++) {
    const answer = await send().catch((error: unknown) => {
      if (!isLost(error)) throw error;
      return send();
    });
    if (!isAction(answer)) return answer as Exclude<Answer, ActionRequired>;
    onAction();
    await handler.handleAction(answer.action);
  }
  throw new CommerceBusinessError('TOO_MANY_ACTIONS', 'The card asked for too many confirmations', {
    retriable: true,
  });
}

/** Saves a new card once, however often the request has to go, and gives its id. */
export async function attachCard(
  request: AttachRequest,
  deps: OwnerDeps & { attach(request: AttachRequest): Promise<AttachAnswer> },
): Promise<string> {
  return (await sendUntilConfirmed(() => deps.attach(request), deps)).paymentMethodId;
}
