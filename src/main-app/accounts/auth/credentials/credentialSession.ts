import type { SignedOutStatus } from '../../../../contracts/host/authStatus.ts';

export type CredentialState =
  | { kind: 'active' }
  | { kind: 'revoked'; status: SignedOutStatus }
  /** The credentials still lie on the disk, and are never used. */
  | { kind: 'retained-after-failed-logout'; status: SignedOutStatus };

/** What this run knows of the active credentials beside the credentials themselves. */
export interface CredentialSession {
  readonly state: CredentialState;
  /** The status to answer with while the stored credentials may not be used. */
  readonly signedOut: SignedOutStatus | null;
  /**
   * Rises whenever the credentials in use become another sign-in's, or nobody's. A call from an earlier turn was made
   * for another account.
   */
  readonly turn: number;
  change(state: CredentialState): void;
  /** Whether the sign-out was reported, which happens once for each signed-in session. */
  isSignOutReported: boolean;
  /** Whether the selected team is known. Without a keyring, that of an earlier run can't be read. */
  isSelectedTeamKnown: boolean;
}

export function createCredentialSession(): CredentialSession {
  let state: CredentialState = { kind: 'active' };
  let turn = 0;
  return {
    get state() {
      return state;
    },
    get signedOut() {
      return state.kind === 'active' ? null : state.status;
    },
    get turn() {
      return turn;
    },
    change(next) {
      state = next;
      turn++;
    },
    isSignOutReported: false,
    isSelectedTeamKnown: false,
  };
}
