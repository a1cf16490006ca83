import type { AuthStatus } from '../../contracts/host/authStatus.ts';

/** Makes this computer known to each account that signs in, once in a run. */
export interface MachineRegistrationGate {
  /** Whether this computer is registered for the account. */
  ensure(status: AuthStatus): Promise<boolean>;
  /** The same for callers that don't wait. */
  observe(status: AuthStatus): void;
}

export function createMachineRegistrationGate(deps: {
  /** False for accounts that let nothing be stored. */
  isEnabled(accountSlot: string): Promise<boolean>;
  register(accountSlot: string): Promise<void>;
  onProblem(error: unknown): void;
}): MachineRegistrationGate {
  const runs = new Map<string, Promise<boolean>>();

  const register = async (accountSlot: string) => {
    if (!(await deps.isEnabled(accountSlot))) return false;
    await deps.register(accountSlot);
    return true;
  };
  const ensure = async (status: AuthStatus) => {
    const slot = status.kind === 'logged-in' ? status.authId : undefined;
    if (slot === undefined) return false;
    const running = runs.get(slot) ?? register(slot);
    runs.set(slot, running);
    let isRegistered = false;
    try {
      isRegistered = await running;
    } finally {
      // A registration that didn't succeed is tried again the next time.
      if (!isRegistered && runs.get(slot) === running) runs.delete(slot);
    }
    return isRegistered;
  };
  return { ensure, observe: (status) => void ensure(status).catch(deps.onProblem) };
}
