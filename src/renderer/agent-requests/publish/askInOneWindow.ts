import type { Clock } from '../../../foundation/clock.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import type { AskOutcome } from '../../chat/cards/actions/askAgent.ts';

/** By then every window has the prompt in its transcript, which closes its card. */
const ECHO_MS = 5000;

/** The cloud takes a prompt from each window, so they agree among themselves. Null while another one answers. */
export function askInOneWindow(
  cardKey: string,
  clock: Clock,
  ask: () => Promise<AskOutcome>,
): Promise<AskOutcome | null> {
  const { promise, resolve, reject } = Promise.withResolvers<AskOutcome | null>();
  navigator.locks
    .request(`card-answer:${cardKey}`, { ifAvailable: true }, async (lock) => {
      const outcome = lock && (await ask());
      resolve(outcome);
      if (outcome?.kind === 'landed')
        await new Promise<void>((release) =>
          createDelayPolicy({ name: 'publish-echo', delayMs: ECHO_MS, clock }).arm(release),
        );
    })
    .catch(reject);
  return promise;
}
