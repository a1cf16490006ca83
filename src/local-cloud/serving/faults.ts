import type { FailureHint } from '../../contracts/host/backendWire.ts';
import { backendHeaders } from '../../contracts/host/backendWire.ts';

/** Something that goes wrong with the calls of one name. */
export interface CallFault {
  /**
   * A backend method ("EnsureTambBox"), a gateway command ("sendPrompt") or any other path ("/auth/poll"). Every
   * call when left out.
   */
  call?: string;
  /** How many calls it meets; all of them when left out. */
  times?: number;
  does:
    | { kind: 'answer'; status: number; body?: unknown; headers?: Record<string, string> }
    | { kind: 'wait'; ms: number }
    /** The call is carried out, but its answer arrives only once the faults are cleared. */
    | { kind: 'hold-reply' }
    /** The call is carried out, but its answer never arrives. */
    | { kind: 'lose-reply' };
}

export interface Faults {
  set(fault: CallFault): void;
  clear(): void;
  /** Takes the fault that is set for the next call of this name, if there is one. */
  take(call: string): CallFault['does'] | undefined;
  whenCleared(): Promise<void>;
}

export function createFaults(): Faults {
  let faults: { fault: CallFault; left: number }[] = [];
  let cleared = Promise.withResolvers<void>();
  return {
    set: (fault) => void faults.push({ fault, left: fault.times ?? Infinity }),
    clear() {
      faults = [];
      cleared.resolve();
      cleared = Promise.withResolvers();
    },
    whenCleared: () => cleared.promise,
    take(call) {
      const found = faults.find(({ fault, left }) => (fault.call ?? call) === call && left > 0);
      if (!found) return undefined;
      found.left--;
      return found.fault.does;
    },
  };
}

const httpStatusOf = {
  unauthenticated: 401,
  permission_denied: 403,
  not_found: 404,
  failed_precondition: 400,
  resource_exhausted: 429,
  unimplemented: 501,
  unavailable: 503,
} as const;

/** How the backend refuses a call. */
export function backendRefusal(
  code: keyof typeof httpStatusOf,
  details: { message?: string; hint?: FailureHint; retryAfterSeconds?: number } = {},
): CallFault['does'] {
  const { message = `The local cloud was told to answer ${code}.`, hint, retryAfterSeconds } = details;
  return {
    kind: 'answer',
    status: httpStatusOf[code],
    body: { code, message },
    headers: {
      ...(hint && { [backendHeaders.failureHint]: hint }),
      ...(retryAfterSeconds !== undefined && { [backendHeaders.retryAfter]: String(retryAfterSeconds) }),
    },
  };
}
