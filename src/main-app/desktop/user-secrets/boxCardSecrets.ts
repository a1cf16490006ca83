import type { CoordinatorLegs } from '../../../contracts/coordinator/methodTable.ts';
import { CARD_SECRET_OUTCOMES } from '../../../foundation/model/bots/cardSecretOutcome.ts';
import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';
import { choice, text } from '../../../foundation/validate/namedValidators.ts';
import {
  type RpcValidator,
  rpcArray,
  rpcObject,
  rpcRecord,
  rpcUnion,
} from '../../../foundation/validate/rpcValidator.ts';
import { isUnknownToBox } from '../../box/coordinator/mainDataLegs.ts';
import type { CardSecretCopyDeps } from './cardSecretCopy.ts';

/** Boxes differ in the form of their answer. */
const revealed = rpcObject({
  secrets: rpcUnion(rpcRecord(text), rpcArray(rpcObject({ name: text, value: text }))),
});
const carried = rpcObject({
  outcomes: rpcArray(rpcObject({ name: text, outcome: choice(...CARD_SECRET_OUTCOMES) })),
});

/** Time enough for a parked box to wake. */
const revealing = createDeadlinePolicy({ name: 'box-card-secrets-reveal', timeoutMs: 30_000 });

/** Null from a box that doesn't offer the call. */
async function answerOf<Answer>(call: Promise<unknown>, form: RpcValidator<Answer>): Promise<Answer | null> {
  try {
    const checked = form.check(await call, []);
    if (!checked.ok) throw new Error('The box answered about its card secrets in an unknown form.');
    return checked.value;
  } catch (error) {
    if (isUnknownToBox(error)) return null;
    throw error;
  }
}

/** The secrets that the user entered on cards lie in the box. */
export const boxCardSecrets = (
  legs: Pick<CoordinatorLegs, 'revealBoxCardSecrets' | 'carryBoxSecretsToBot'>,
): CardSecretCopyDeps['box'] => ({
  async revealCard(names) {
    const answer = await answerOf(
      revealing.run((signal) => legs.revealBoxCardSecrets({ names }, { signal })),
      revealed,
    );
    if (!answer) return 'unsupported';
    const { secrets } = answer;
    return new Map(
      Array.isArray(secrets) ? secrets.map(({ name, value }) => [name, value]) : Object.entries(secrets),
    );
  },
  async carryToBot(serverId, names) {
    const answer = await answerOf(legs.carryBoxSecretsToBot({ serverId, names }), carried);
    return new Map(answer?.outcomes.map(({ name, outcome }) => [name, outcome]));
  },
});
