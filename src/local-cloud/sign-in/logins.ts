import { createHash } from 'node:crypto';
import type { Clock } from '../../foundation/clock.ts';
import type { LoginPoll, SessionTokens } from '../../main-app/contract/backendWire.ts';
import type { Accounts } from '../world/accounts.ts';
import type { Sessions } from './sessions.ts';

/** Names a login that an app began: its own id, and the digest of a secret that only the app holds. */
export interface LoginRequest {
  uuid: string;
  challenge: string;
}

export type PollResult =
  { kind: 'waiting' } | { kind: 'approved'; tokens: SessionTokens } | { kind: 'refused' };

export interface Logins {
  approve(login: LoginRequest, email: string): void;
  poll(login: LoginPoll): Promise<PollResult>;
}

/** For so long the tokens can be fetched again, so that an answer lost on its way is no lost sign-in. */
const REPEAT_MS = 60_000;

interface Approval {
  challenge: string;
  email: string;
  handedOut?: { tokens: Promise<SessionTokens>; atMs: number };
}

export function createLogins(deps: { accounts: Accounts; sessions: Sessions; clock: Clock }): Logins {
  const approvals = new Map<string, Approval>();

  return {
    approve({ uuid, challenge }, email) {
      // A second press of the button changes nothing.
      if (!approvals.has(uuid)) approvals.set(uuid, { challenge, email });
    },
    async poll({ uuid, verifier }) {
      const approval = approvals.get(uuid);
      if (!approval) return { kind: 'waiting' };
      if (createHash('sha256').update(verifier).digest('base64url') !== approval.challenge)
        return { kind: 'refused' };
      const now = deps.clock.monotonicNow();
      approval.handedOut ??= {
        tokens: deps.sessions.begin(deps.accounts.ofEmail(approval.email)),
        atMs: now,
      };
      if (now - approval.handedOut.atMs > REPEAT_MS) return { kind: 'waiting' };
      return { kind: 'approved', tokens: await approval.handedOut.tokens };
    },
  };
}
