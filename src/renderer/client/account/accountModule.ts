import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import { type AuthStore, createAuthStore } from './auth.ts';
import { createSavedAccountsStore, type SavedAccountsStore } from './savedAccounts.ts';

export interface AccountMembers {
  auth: AuthStore;
  savedAccounts: SavedAccountsStore;
}

export function createAccountModule({
  desktop,
  clock,
}: Pick<ModuleDeps, 'desktop' | 'clock'>): ClientModule<AccountMembers> {
  const auth = createAuthStore({ desktop, clock });
  const savedAccounts = createSavedAccountsStore(desktop);
  return { members: { auth, savedAccounts }, ports: {}, lifecycle: combineLifecycles(auth, savedAccounts) };
}
