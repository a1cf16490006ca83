import type { Clock } from '../../../foundation/clock.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { ClientError, type ClientFailure } from '../../../foundation/resources/clientFailure.ts';
import { createSingleFlight } from '../../../foundation/resources/singleFlight.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { createTimerSlot } from '../../../foundation/timing/timerSlot.ts';
import { type AuthStatus, type LoginFlight, REFUSED_BY_POLICY } from '../../../contracts/host/authStatus.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { ModuleDeps } from '../clientModule.ts';
import type { DesktopClient } from '../transport/desktopClient.ts';

/** `outcome`: the host tells why nobody is signed in. `failure`: it couldn't even be asked, or has failed itself. */
export type AuthProblem =
  | { kind: 'outcome'; cause: string; message?: string }
  | { kind: 'failure'; failure: ClientFailure; message: string };

export interface AuthState {
  status: AuthStatus;
  /** The status is known. */
  isLoaded: boolean;
  /** Whether something that the user asked for, such as a sign-in, is under way. */
  isPending: boolean;
  /** Why the user isn't signed in, or why the last thing that they asked for failed. */
  error: AuthProblem | null;
  /** What the host waits for in the browser. */
  flight: LoginFlight | null;
  /** The user's picture, as a data URL. */
  avatarDataUrl: string | null;
}

/** `ended`: added, or cancelled by the user. */
export type AddAccountOutcome =
  { kind: 'ended' | 'refused-by-policy' } | { kind: 'failed'; error: AuthProblem };

export interface AuthStore {
  snapshots: CellView<AuthState>;
  login(): Promise<void>;
  logout(): Promise<void>;
  /** Signs in another account, which takes over. If that fails, the current one stays signed in. */
  addAccount(): Promise<AddAccountOutcome>;
  switchAccount(accountId: string): Promise<void>;
  cancelLoginFlight(): Promise<void>;
  reopenLoginLink(): Promise<void>;
  copyLoginLink(): Promise<void>;
  updateName(name: string): Promise<void>;
  updateProfilePhoto(photo: ArgsOf<'updateMivrenProfilePhoto'>['photo']): Promise<void>;
  clearError(): void;
  dispose(): void;
}

export type AuthCalls = Pick<
  DesktopClient,
  | 'subscribe'
  | 'getMivrenAuthStatus'
  | 'getMivrenLoginFlight'
  | 'loginMivren'
  | 'logoutMivren'
  | 'addMivrenAccount'
  | 'switchMivrenAccount'
  | 'cancelMivrenLoginFlight'
  | 'reopenMivrenLoginLink'
  | 'copyMivrenLoginLink'
  | 'getMivrenAvatar'
  | 'updateMivrenAccountName'
  | 'updateMivrenProfilePhoto'
>;

/** The host doesn't answer while it starts. It tells when it is ready, but perhaps before this page listens. */
const ASK_AGAIN_MS = 500;

export interface AuthStoreDeps extends Pick<ModuleDeps, 'session' | 'leaveAccount'> {
  desktop: AuthCalls;
  clock: Clock;
  onSwitchFailed?: () => void;
}

export function createAuthStore(deps: AuthStoreDeps): AuthStore {
  const { desktop, clock, session, leaveAccount, onSwitchFailed } = deps;
  const state = createCell<AuthState>(
    {
      status: { kind: 'logging-in' },
      isLoaded: false,
      isPending: false,
      error: null,
      flight: null,
      avatarDataUrl: null,
    },
    { name: 'auth' },
  );
  const askAgain = createDelayPolicy({ name: 'auth-status-read', delayMs: ASK_AGAIN_MS, clock });
  const askingAgain = createTimerSlot();
  const change = (fields: Partial<AuthState>) => state.update((before) => ({ ...before, ...fields }));

  let pictureOf: string | null = null;
  const followPicture = async (status: AuthStatus) => {
    if (status.kind === 'logging-in') return;
    const shown = status.kind === 'logged-in' ? `${status.authId} ${status.profilePictureUrl}` : null;
    if (shown === pictureOf) return;
    pictureOf = shown;
    change({ avatarDataUrl: null });
    const picture = shown === null ? null : await desktop.getMivrenAvatar().catch(() => null);
    if (shown === pictureOf) change({ avatarDataUrl: picture });
  };
  const install = async (status: AuthStatus, others: Partial<AuthState> = {}) => {
    const [shown, next] = [session.accountSlot.get(), accountSlotOf({ status, isLoaded: true })];
    const isLeaving = session.accountScope().aborted || (next !== undefined && next !== shown);
    if (shown !== null && isLeaving) await leaveAccount();
    change({ ...others, ...outcomeOf(status), status, isLoaded: true });
    void followPicture(status);
  };

  const reading = createSingleFlight({
    read: () => Promise.all([desktop.getMivrenAuthStatus(), desktop.getMivrenLoginFlight()]),
    install: ([status, flight]) => void install(status, { flight }),
    installFailure: () => askingAgain.arm(askAgain.arm(read)),
  });
  function read() {
    askingAgain.fired();
    void reading.runLatest();
  }
  const noteStatus = async (status: AuthStatus) => {
    if (state.get().isLoaded) {
      reading.supersede();
      await install(status);
    } else {
      // This status came before the host answers calls. Until it does, the user can do nothing about the status.
      change({ status });
      read();
    }
  };
  const stopListening = desktop.subscribe({
    'main-edge-served': read,
    'mivren-auth-status-changed': (status) => void noteStatus(status),
    'mivren-login-flight-changed': (flight) => change({ flight }),
  });
  read();

  let newest = 0;
  const asked = async (ask: () => Promise<AuthStatus | void>) => {
    const own = ++newest;
    change({ isPending: true, error: null });
    let error: AuthProblem | null = null;
    try {
      const status = await ask();
      if (status && own === newest) await noteStatus(status);
    } catch (failure) {
      error = problemOf(failure);
    }
    if (own === newest) change({ isPending: false, ...(error && { error }) });
  };

  return {
    snapshots: state,
    login: () => asked(desktop.loginMivren),
    logout: () => asked(desktop.logoutMivren),
    async addAccount() {
      try {
        await noteStatus(await desktop.addMivrenAccount());
        return { kind: 'ended' };
      } catch (failure) {
        const isRefused = failure instanceof ClientError && failure.failure.code === REFUSED_BY_POLICY;
        return isRefused ? { kind: 'refused-by-policy' } : { kind: 'failed', error: problemOf(failure) };
      }
    },
    async switchAccount(accountId) {
      await asked(() => desktop.switchMivrenAccount({ accountId }));
      if (state.get().error) onSwitchFailed?.();
    },
    cancelLoginFlight: () => desktop.cancelMivrenLoginFlight(),
    reopenLoginLink: () => desktop.reopenMivrenLoginLink(),
    copyLoginLink: () => desktop.copyMivrenLoginLink(),
    updateName: async (name) => noteStatus(await desktop.updateMivrenAccountName({ name })),
    async updateProfilePhoto(photo) {
      const accountSlot = accountSlotOf(state.get());
      if (accountSlot) await noteStatus(await desktop.updateMivrenProfilePhoto({ photo, accountSlot }));
    },
    clearError: () => change({ error: null }),
    dispose() {
      stopListening();
      askingAgain.dispose();
      reading.dispose();
    },
  };
}

/** A sign-in that fails is no refused call: the status says why nobody is signed in. */
function outcomeOf(status: AuthStatus): Pick<AuthState, 'error'> | undefined {
  if (status.kind === 'logged-in') return { error: null };
  if (status.kind === 'logging-in' || status.cause === undefined) return undefined;
  const { cause, errorMessage } = status;
  return { error: { kind: 'outcome', cause, ...(errorMessage && { message: errorMessage }) } };
}

function problemOf(error: unknown): AuthProblem {
  if (!(error instanceof ClientError)) throw error;
  return { kind: 'failure', failure: error.failure, message: error.message };
}

/** Who is signed in; undefined while that is being found out or about to change. */
export function accountSlotOf({
  status,
  isLoaded,
}: Pick<AuthState, 'status' | 'isLoaded'>): string | null | undefined {
  if (!isLoaded || status.kind === 'logging-in') return undefined;
  return status.kind === 'logged-in' ? (status.authId ?? null) : null;
}
