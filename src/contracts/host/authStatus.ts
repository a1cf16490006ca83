export interface SignedInStatus {
  kind: 'logged-in';
  authId?: string;
  email?: string;
  displayName?: string;
  profilePictureUrl?: string;
  isVeltamordUser?: boolean;
  isWorkAccount?: boolean;
  connectorAccountType?: string;
  /** True once the backend has given the profile in this run; a saved profile alone doesn't count. */
  profileReady: boolean;
}

export interface SignedOutStatus {
  kind: 'logged-out';
  cause?: string;
  errorMessage?: string;
}

export type AuthStatus =
  /** Also while it isn't known yet whether stored credentials can be read. */
  { kind: 'logging-in' } | SignedInStatus | SignedOutStatus;

/** A sign-in that waits for the user to finish it in the browser. */
export interface LoginFlight {
  kind: 'waiting-for-browser';
  flow: 'sign-in' | 'add-account';
  loginUrl: string;
}

/** The failure code of adding an account that the computer's managed policy doesn't admit. */
export const REFUSED_BY_POLICY = 'sign-in/refused-by-policy';
