import type { AuthStatus } from '../../contracts/host/authStatus.ts';
import { type AccountScope, accountScopeOfPrincipal } from '../../foundation/model/accounts/accountScope.ts';
import { createListeners, type Stop } from '../../foundation/ports/listeners.ts';

/** An account that may use this computer. One that comes back after it has left is another object. */
export interface PresentAccount {
  /** The name under which pages know the account. */
  slot: string;
  scope: AccountScope;
}

/**
 * Any part that may keep something for one account: answers, open connections, work under way. It has to say what
 * becomes of that. Null when it keeps nothing of the kind, or only what it replaces when `follow` tells of the next
 * account.
 */
export interface AccountKeeper {
  /** Drops and ends all that is there for the account. Nothing has been done for the next one yet. */
  noteAccountDeparted: (() => void) | null;
  /** Does the same for what belongs to the team that the account has left for another. */
  noteTeamChanged: (() => void) | null;
}

/** Tells which account is signed in, for all code that keeps or begins something for one. */
export interface AccountTracker {
  /** Null while nobody is signed in, and at a start until that is known. */
  current(): PresentAccount | null;
  /** Grows each time an account departs: whatever was begun before belongs to somebody else. */
  generation(): number;
  /**
   * Tells who is signed in now, as soon as that is known, and again after each change, once all keepers have let go.
   */
  follow(fn: (account: PresentAccount | null) => void): Stop;
  /** Areas needn't call this: the start of the app adds them. */
  addKeeper(keeper: AccountKeeper): Stop;
}

/** The tracker for those who tell it of sign-ins and chosen teams. */
export interface InformedAccountTracker extends AccountTracker {
  observe(status: AuthStatus): void;
  noteTeamChanged(): void;
}

export function createAccountTracker(): InformedAccountTracker {
  const departed = createListeners();
  const teamChanged = createListeners();
  const changed = createListeners<[PresentAccount | null]>();
  /** Undefined until the app has found out whether somebody is signed in. */
  let account: PresentAccount | null | undefined;
  let generation = 0;
  return {
    current: () => account ?? null,
    generation: () => generation,
    follow(fn) {
      if (account !== undefined) fn(account);
      return changed.add(fn);
    },
    addKeeper({ noteAccountDeparted, noteTeamChanged }) {
      const stops = [
        noteAccountDeparted && departed.add(noteAccountDeparted),
        noteTeamChanged && teamChanged.add(noteTeamChanged),
      ];
      return () => stops.forEach((stop) => stop?.());
    },
    observe(status) {
      // The last account stays signed in until the new sign-in has ended.
      if (status.kind === 'logging-in') return;
      const slot = status.kind === 'logged-in' ? status.authId : undefined;
      // The same account is published again with each change of its profile.
      if (account !== undefined && slot === account?.slot) return;
      const last = account;
      account = slot === undefined ? null : { slot, scope: accountScopeOfPrincipal({ principal: slot }) };
      if (last) {
        generation += 1;
        departed.tell();
      }
      changed.tell(account);
    },
    noteTeamChanged: teamChanged.tell,
  };
}
