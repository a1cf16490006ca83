import { useState } from 'react';
import type { ReferralOutcome } from '../../../contracts/host/methods/teams.ts';
import { isEmailAddress } from '../../../foundation/validate/emailAddress.ts';
import { useClient } from '../../client/useClient.tsx';
import { captureError } from '../../platform/errorReports.ts';
import { serviceClock } from '../../platform/timing/serviceClock.ts';

/** By account and address: the key of each invite that may have gone out without our knowing. */
export type OpenInvites = Map<string, string>;

export type SendState =
  { kind: 'idle' | 'sending' } | { kind: 'answered'; email: string; outcome: ReferralOutcome; atMs: number };

/** Sends invites. One whose answer was lost goes again under its own key, so that nobody is invited twice. */
export function useInviteSend(openInvites: OpenInvites) {
  const { bonfire, accountScope, accountSlot } = useClient();
  const [state, setState] = useState<SendState>({ kind: 'idle' });

  const ask = async (email: string): Promise<ReferralOutcome> => {
    if (!isEmailAddress(email)) return { kind: 'invalid-email' };
    const place = `${accountSlot.get()} ${email.toLowerCase()}`;
    const idempotencyKey = openInvites.get(place) ?? crypto.randomUUID();
    openInvites.set(place, idempotencyKey);
    try {
      const outcome = await bonfire.sendInvite({ email, idempotencyKey });
      if (outcome.kind !== 'unconfirmed' && outcome.kind !== 'unavailable') openInvites.delete(place);
      return outcome;
    } catch (error) {
      captureError(error, { area: 'bonfire', level: 'warning' });
      return { kind: 'unconfirmed' };
    }
  };
  return {
    state,
    forget: () => setState({ kind: 'idle' }),
    /** Answers whether the invite has gone out. */
    async send(email: string): Promise<boolean> {
      if (state.kind === 'sending') return false;
      const account = accountScope();
      setState({ kind: 'sending' });
      const outcome = await ask(email);
      if (account.aborted) return false;
      setState({ kind: 'answered', email, outcome, atMs: serviceClock.now() });
      return outcome.kind === 'sent';
    },
  };
}
