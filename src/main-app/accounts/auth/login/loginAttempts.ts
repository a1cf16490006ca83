import { createListeners } from '../../../../foundation/ports/listeners.ts';
import type { AuthStatus, LoginFlight } from '../../../../contracts/host/authStatus.ts';
import type { AuthContext } from '../authContext.ts';
import type { LoginOperation } from '../operationEpochs.ts';
import { reportSignIn } from '../reports/signInReports.ts';

/** Runs one attempt at a time to sign an account in, and holds what the user can see of it. */
export interface LoginAttempts {
  /** Ends the attempt before it. */
  run(attempt: (operation: LoginOperation) => Promise<AuthStatus>): Promise<AuthStatus>;
  cancel(): void;
  readonly flight: LoginFlight | null;
  showFlight(flight: LoginFlight | null): void;
  subscribeLoginFlight(fn: (flight: LoginFlight | null) => void): () => void;
}

/** Plain sign-ins name no flow in reports. */
export const reportedFlow = (flow: LoginFlight['flow']) => (flow === 'add-account' ? flow : undefined);

export function createLoginAttempts(context: AuthContext): LoginAttempts {
  const { epoch, telemetry } = context;
  const listeners = createListeners<[LoginFlight | null]>();
  let flight: LoginFlight | null = null;

  const showFlight = (next: LoginFlight | null) => {
    if (flight === next) return;
    flight = next;
    listeners.tell(next);
  };
  const endFlight = (cause: 'superseded' | 'cancelled') => {
    if (flight) reportSignIn(telemetry, { phase: 'login_failed', cause, flow: reportedFlow(flight.flow) });
    showFlight(null);
  };

  return {
    async run(attempt) {
      endFlight('superseded');
      const operation = epoch.beginLogin();
      try {
        return await attempt(operation);
      } finally {
        if (epoch.endLogin(operation.epoch)) {
          showFlight(null);
          // Even a failed attempt may have cost somebody their session.
          const { kind = 'logging-in' } = context.published() ?? {};
          if (kind === 'logging-in') await context.publishCurrent();
        }
      }
    },
    cancel() {
      endFlight('cancelled');
      epoch.abortLogin();
    },
    get flight() {
      return flight;
    },
    showFlight,
    subscribeLoginFlight: listeners.add,
  };
}
