import { createHash } from 'node:crypto';
import type { Clock } from '../../foundation/clock.ts';
import type { LoginPoll, QuavIdentityResult, SessionTokens } from '../../contracts/host/backendWire.ts';
import type { Accounts, CloudAccount } from '../world/accounts.ts';

/** Names a login that an app began: its own id, and the digest of a secret that only the app holds. */
export interface LoginRequest {
  uuid: string;
  challenge: string;
}

/** The account, and the team in which the user wants to work. */
export interface SignInChoice {
  email: string;
  teamId?: number | undefined;
}

type Tokens = SessionTokens | QuavIdentityResult;

export type PollResult = { kind: 'waiting' } | { kind: 'approved'; tokens: Tokens } | { kind: 'refused' };

export interface Logins {
  approve(login: LoginRequest, as: SignInChoice): void;
  poll(login: LoginPoll): Promise<PollResult>;
}

/** How long the tokens can be fetched again, so that a lost answer doesn't cost the sign-in. */
const REPEAT_MS = 60_000;

interface Approval extends SignInChoice {
  challenge: string;
  handedOut?: { tokens: Promise<Tokens>; atMs: number };
}

export function createLogins(deps: {
  accounts: Accounts;
  /** Signs the account in. */
  begin(account: CloudAccount): Promise<Tokens>;
  clock: Clock;
}): Logins {
  const approvals = new Map<string, Approval>();

  return {
    approve({ uuid, challenge }, as) {
      // A second press of the button changes nothing.
      if (!approvals.has(uuid)) approvals.set(uuid, { challenge, ...as });
    },
    async poll({ uuid, verifier }) {
      const approval = approvals.get(uuid);
      if (!approval) return { kind: 'waiting' };
      if (createHash('sha256').update(verifier).digest('base64url') !== approval.challenge)
        return { kind: 'refused' };
      const now = deps.clock.monotonicNow();
      approval.handedOut ??= {
        tokens: deps.begin(deps.accounts.ofEmail(approval.email)),
        atMs: now,
      };
      if (now - approval.handedOut.atMs > REPEAT_MS) return { kind: 'waiting' };
      const { teamId } = approval;
      const tokens = await approval.handedOut.tokens;
      return { kind: 'approved', tokens: { ...tokens, ...(teamId && { selectedTeamId: teamId }) } };
    },
  };
}
