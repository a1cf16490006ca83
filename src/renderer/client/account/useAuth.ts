import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { useClient } from '../useClient.tsx';
import type { AuthState, AuthStore } from './auth.ts';

export const useAuthState = (): AuthState => useStore(useClient().auth.snapshots);

export type AuthActions = Omit<AuthStore, 'snapshots' | 'dispose'>;

export const useAuthActions = (): AuthActions => useClient().auth;

type AuthView<Actions extends keyof AuthActions> = AuthState &
  Pick<AuthActions, 'login' | 'cancelLoginFlight' | 'logout' | 'updateName' | 'clearError' | Actions> & {
    /** One of the app's makers. */
    isVeltamordUser: boolean;
  };

function useAuthView(): AuthView<keyof AuthActions> {
  const state = useAuthState();
  const isVeltamordUser = state.status.kind === 'logged-in' && state.status.isVeltamordUser === true;
  return { ...useAuthActions(), ...state, isVeltamordUser };
}

export const useAuth: () => AuthView<'updateProfilePhoto'> = useAuthView;

/** What the first screens see of the sign-in. */
export type OnboardingAuth = AuthView<'reopenLoginLink' | 'copyLoginLink' | 'switchAccount'>;

export const useOnboardingAuth: () => OnboardingAuth = useAuthView;
