/**
 * Adding a passkey: the service sends a code, the code earns a ticket, and the ticket opens a page in the browser on
 * which the passkey is made. One session at a time; an answer that comes after it was closed changes nothing.
 */
import type { Passkey } from '../../../contracts/host/methods/passkeys.ts';
import { PASSKEY_REFUSALS } from '../../../contracts/host/passkeyPages.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { onAbort } from '../../../foundation/timing/abort.ts';
import { captureError, reportOutcome } from '../../platform/errorReports.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { createHostResource, refreshIfRead } from '../reads/hostReads.ts';
import { withLostWriteCheck } from '../reads/withLostWriteCheck.ts';

export type CodeProblem = 'rejected' | 'expired' | 'locked' | 'cooldown';
export type CeremonyProblem = keyof typeof PASSKEY_REFUSALS;

export type EnrollmentStep =
  | { kind: 'intro' | 'sending_code' | 'verifying_code' | 'failed' | 'done' }
  | { kind: 'enter_code'; problem?: CodeProblem }
  /** With the service's own words. */
  | { kind: 'refused'; message: string }
  | { kind: 'ready_to_register'; ticket: string; problem?: CeremonyProblem }
  | { kind: 'registering' };

export interface EnrollmentSession {
  step: EnrollmentStep;
}

/** How a page for passkeys ended when it didn't confirm. Null for a failure of another kind. */
export function ceremonyProblemOf(error: unknown): CeremonyProblem | null {
  const code = error instanceof ClientError ? error.failure.code : undefined;
  return (
    (Object.keys(PASSKEY_REFUSALS) as CeremonyProblem[]).find((one) => PASSKEY_REFUSALS[one] === code) ?? null
  );
}

export function createPasskeys(deps: Pick<ModuleDeps, 'desktop' | 'reports' | 'clock'>) {
  const { desktop } = deps;
  const enrollment = createCell<EnrollmentSession | null>(null, { name: 'passkey-enrollment' });
  const passkeys = createHostResource<Passkey[]>(deps, {
    domain: 'approvals',
    operation: 'listPasskeys',
    read: () => desktop.listPasskeys(),
    freshMs: 0,
    quietRevalidation: { isSameValue: structuralEquals },
  });

  /** Aborted once the session has moved on without the running step. */
  let running = new AbortController();
  const moveTo = (session: EnrollmentSession | null) => {
    running.abort();
    running = new AbortController();
    enrollment.set(session);
    return running.signal;
  };
  /** Shows the step, then what comes of it. */
  async function take(
    kind: 'sending_code' | 'verifying_code' | 'registering',
    next: (signal: AbortSignal) => Promise<EnrollmentStep>,
  ): Promise<void> {
    if (!enrollment.get()) return;
    const signal = moveTo({ step: { kind } });
    const step = await next(signal).catch((error: unknown): EnrollmentStep => {
      if (!signal.aborted) captureError(error, { area: 'passkey-enrollment' });
      return { kind: 'failed' };
    });
    if (!signal.aborted) enrollment.set({ step });
  }

  return {
    enrollment,
    startEnrollment() {
      if (!enrollment.get()) moveTo({ step: { kind: 'intro' } });
    },
    sendCode: () =>
      take('sending_code', async () => {
        const answer = await desktop.startPasskeyEnrollment();
        if (answer.status === 'refused') return { kind: 'refused', message: answer.message };
        return answer.status === 'sent'
          ? { kind: 'enter_code' }
          : { kind: 'enter_code', problem: answer.status };
      }),
    verifyCode: (code: string) =>
      take('verifying_code', async () => {
        const answer = await desktop.verifyPasskeyEnrollmentCode({ code });
        if (answer.status === 'refused') return { kind: 'refused', message: answer.message };
        return answer.status === 'verified'
          ? { kind: 'ready_to_register', ticket: answer.enrollmentTicket }
          : { kind: 'enter_code', problem: answer.status };
      }),
    register() {
      const ready = enrollment.get()?.step;
      if (ready?.kind !== 'ready_to_register') return Promise.resolve();
      const { ticket } = ready;
      return take('registering', async (signal) => {
        const answer = await desktop.beginPasskeyRegistration({ enrollmentTicket: ticket });
        if (answer.status !== 'begun')
          return answer.status === 'refused'
            ? { kind: 'refused', message: answer.message }
            : { kind: 'enter_code', problem: 'expired' };
        signal.throwIfAborted();
        const { ceremonyId, ceremonyPath: path, ceremonyToken: token } = answer.ceremony;
        const cancellation = onAbort(signal, () =>
          reportOutcome('passkey-cancel', desktop.cancelPasskeyCeremony({ ceremonyId })),
        );
        try {
          await desktop.runPasskeyCeremony({ ceremonyId, path, token });
        } catch (error) {
          const problem = ceremonyProblemOf(error);
          if (!problem) throw error;
          return { kind: 'ready_to_register', ticket, problem };
        } finally {
          cancellation.dispose();
        }
        refreshIfRead(passkeys);
        return { kind: 'done' };
      });
    },
    retryEnrollment() {
      if (enrollment.get()) moveTo({ step: { kind: 'intro' } });
    },
    finishEnrollment: () => void moveTo(null),
    /** Also ends the page in the browser. */
    cancelEnrollment: () => void moveTo(null),

    passkeys: passkeys.snapshots,
    /** What is known stays on show, and is read again: passkeys are added and removed elsewhere too. */
    loadPasskeys: () => void passkeys.load(),
    refreshPasskeys: () => void passkeys.refresh(),
    async revoke(credentialId: string) {
      await withLostWriteCheck(
        desktop.revokePasskey({ credentialId }).then(() => []),
        () => desktop.listPasskeys(),
        (now) => now.every((passkey) => passkey.credentialId !== credentialId),
      );
      refreshIfRead(passkeys);
    },
    reset() {
      moveTo(null);
      passkeys.reset();
    },
    dispose: passkeys.dispose,
    noteReconnect: () => void passkeys.heal(),
  };
}

export type Passkeys = Omit<ReturnType<typeof createPasskeys>, 'reset' | 'dispose' | 'noteReconnect'>;
