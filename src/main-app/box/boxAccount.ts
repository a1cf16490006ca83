import { type AccountScope, accountScopeOfPrincipal } from '../../foundation/model/accounts/accountScope.ts';
import { createListeners } from '../../foundation/ports/listeners.ts';
import type { AuthStatus } from '../../contracts/host/authStatus.ts';

/** The account that the box belongs to. */
export interface BoxAccount {
  /** The name under which pages know the account. */
  slot: string;
  scope: AccountScope;
}

export interface AccountChange {
  departed: BoxAccount | null;
  arrived: BoxAccount | null;
}

/** Who is signed in, as the box's part of the host sees it. */
export interface BoxAccounts {
  current(): BoxAccount | null;
  /** Grows each time an account departs: whatever was begun before belongs to somebody else. */
  generation(): number;
  onChanged(fn: (change: AccountChange) => void): () => void;
  observe(status: AuthStatus): void;
}

export function createBoxAccounts(): BoxAccounts {
  const changed = createListeners<[AccountChange]>();
  let current: BoxAccount | null = null;
  let generation = 0;
  return {
    current: () => current,
    generation: () => generation,
    onChanged: changed.add,
    observe(status) {
      // The last account stays signed in until the new sign-in has ended.
      if (status.kind === 'logging-in') return;
      const slot = status.kind === 'logged-in' ? status.authId : undefined;
      // The same account is published again with each change of its profile.
      if (slot === current?.slot) return;
      const departed = current;
      current = slot === undefined ? null : { slot, scope: accountScopeOfPrincipal({ principal: slot }) };
      if (departed) generation += 1;
      changed.tell({ departed, arrived: current });
    },
  };
}
