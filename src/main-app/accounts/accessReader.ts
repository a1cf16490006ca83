import { type Clock, realClock } from '../../foundation/clock.ts';
import type { AccountAccess } from '../../contracts/host/accountAccess.ts';
import { fetchAccessFlags } from './account-data/accessFlags.ts';
import { accessForTeam } from './account-data/dashboard.ts';
import type { SignedInAccount } from './signedInAccount.ts';

export interface AccessReader {
  /** May answer with what was read a short while ago. */
  read(): Promise<AccountAccess>;
  readFresh(): Promise<AccountAccess>;
}

const ANSWER_HOLDS_MS = 5 * 60_000;

export function createAccessReader({
  account,
  clock = realClock,
}: {
  account: SignedInAccount;
  clock?: Clock;
}): AccessReader {
  let last: { key: string; readAtMs: number; answer: AccountAccess } | null = null;

  const read = ({ isFresh }: { isFresh: boolean }) =>
    account.read(async (access, slot) => {
      // Access depends on the team too.
      const teamId = await access.getTeamId();
      const key = JSON.stringify([slot, teamId]);
      const readAtMs = clock.monotonicNow();
      const isKnown = last?.key === key && readAtMs - last.readAtMs < ANSWER_HOLDS_MS;
      if (last && isKnown && !isFresh) return last.answer;
      const answer = await fetchAccessFlags(accessForTeam(access, teamId));
      last = { key, readAtMs, answer };
      return answer;
    });
  return { read: () => read({ isFresh: false }), readFresh: () => read({ isFresh: true }) };
}
