import type { CommerceBearer, CommerceCredential } from '../../../contracts/host/prepaid.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { createStaleGuard } from '../../../foundation/tasks/staleGuard.ts';
import { PrepaidClientRefusal } from './prepaidRefusal.ts';

/** A call that is on its way when its pass expires would be refused. */
const MARGIN_MS = 60_000;

/** The pass for the partner's billing: minted once, and kept until shortly before it expires. */
export interface CommerceCredentialMinter {
  credential(): Promise<CommerceCredential>;
  token(): Promise<string>;
  /** A mint that is under way still answers its caller, and is then forgotten. */
  reset(): void;
}

export function createCommerceCredentialMinter({
  mint,
  clock,
}: {
  mint(): Promise<CommerceBearer>;
  clock: Clock;
}): CommerceCredentialMinter {
  const resets = createStaleGuard();
  let current: CommerceCredential | null = null;
  let inFlight: Promise<CommerceCredential> | null = null;

  const start = () => {
    const wasReset = resets.watch();
    const flight = mint().then((answer) => {
      if (!answer.ok) throw new PrepaidClientRefusal(answer.refusal, answer.detail);
      if (!wasReset()) current = answer.credential;
      return answer.credential;
    });
    const forget = () => {
      if (inFlight === flight) inFlight = null;
    };
    flight.then(forget, forget);
    inFlight = flight;
    return flight;
  };
  const credential = async () =>
    current && current.expiresAtMs - clock.now() > MARGIN_MS ? current : (inFlight ?? start());

  return {
    credential,
    token: async () => (await credential()).token,
    reset() {
      resets.invalidate();
      current = null;
      inFlight = null;
    },
  };
}
