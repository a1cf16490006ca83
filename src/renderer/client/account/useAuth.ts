import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { useClient } from '../useClient.tsx';
import type { AuthState, AuthStore } from './auth.ts';

export const useAuthState = (): AuthState => useStore(useClient().auth.snapshots);

export type AuthActions = Omit<AuthStore, 'snapshots' | 'dispose'>;

export const useAuthActions = (): AuthActions => useClient().auth;

/** What the first screens see of the sign-in. */
export type OnboardingAuth = AuthState &
  Pick<
    AuthActions,
    'login' | 'cancelLoginFlight' | 'reopenLoginLink' | 'copyLoginLink' | 'logout' | 'clearError'
  >;

export const useOnboardingAuth = (): OnboardingAuth => ({ ...useAuthActions(), ...useAuthState() });
