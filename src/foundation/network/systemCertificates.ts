import { getCACertificates, setDefaultCACertificates } from 'node:tls';
import { Worker } from 'node:worker_threads';
import { reportDesktopEdgeFailure } from '../errors/edgeFailures.ts';
import { findErrorCodeToken } from '../errors/errorCause.ts';
import { lazy } from '../lazy.ts';
import { raceWithAbort } from '../timing/abort.ts';
import { isOneOf, isStringArray } from '../validate/records.ts';
import { readCertificatesInWorker } from './certificateWorker.ts';

export interface SystemCertificateMerge {
  /** Begins to read the system's authorities before anybody waits for them. */
  warm(): void;
  /**
   * Runs the action again when it failed for want of an authority that the system knows. A "single-shot" action can't
   * be run twice.
   */
  recover<T>(
    action: () => Promise<T>,
    options?: { signal?: AbortSignal; replay?: 'repeatable' | 'single-shot' },
  ): Promise<T>;
  /** Whether anybody has had to wait for the system's authorities. */
  started(): boolean;
}

export type CertificateMark = 'certificates_started' | 'certificates_ended';

export interface MergeOptions {
  /** Until this settles, the certificates are only read if somebody waits for them. */
  notBefore?: Promise<unknown>;
  markTimeline?: (mark: CertificateMark) => void;
  readCertificates?: (notBefore: Promise<unknown>) => Promise<string[]>;
  resolveTls?: () => { getDefault(): readonly string[]; setDefault(certificates: readonly string[]): void };
  reportFailure?: (failure: unknown) => void;
}

type State =
  { kind: 'initial' } | { kind: 'merging'; added: Promise<number> } | { kind: 'settled'; added: number };

/** Companies that look into their people's connections put their own authority into the system's store. */
export function createSystemCertificateMerge({
  notBefore = Promise.resolve(),
  markTimeline,
  readCertificates = readSystemCertificates,
  resolveTls = () => ({
    getDefault: () => getCACertificates('default'),
    setDefault: setDefaultCACertificates,
  }),
  reportFailure = (failure) => reportDesktopEdgeFailure('network', 'system-certificates', failure),
}: MergeOptions = {}): SystemCertificateMerge {
  let state: State = { kind: 'initial' };
  let hasStarted = false;
  const isAwaited = Promise.withResolvers<void>();

  const merge = async (): Promise<number> => {
    markTimeline?.('certificates_started');
    try {
      const found = await readCertificates(Promise.race([notBefore, isAwaited.promise]));
      if (found.length === 0) return 0;
      const tls = resolveTls();
      const known = tls.getDefault();
      const all = [...new Set([...known, ...found])];
      if (all.length > known.length) tls.setDefault(all);
      return all.length - known.length;
    } catch (failure) {
      reportFailure(failure);
      return 0;
    } finally {
      markTimeline?.('certificates_ended');
    }
  };
  const join = (): Promise<number> => {
    if (state.kind === 'settled') return Promise.resolve(state.added);
    if (state.kind === 'initial') {
      const added = merge().then((count) => {
        state = { kind: 'settled', added: count };
        return count;
      });
      state = { kind: 'merging', added };
    }
    return state.added;
  };

  return {
    warm: () => void join(),
    started: () => hasStarted,
    async recover(action, { signal, replay = 'repeatable' } = {}) {
      const wasSettled = state.kind === 'settled';
      try {
        return await action();
      } catch (failure) {
        if (wasSettled || !isUnknownAuthority(failure)) throw failure;
        hasStarted = true;
        isAwaited.resolve();
        const never = new AbortController().signal;
        const added = await raceWithAbort('tamb-system-certificates', signal ?? never, join).catch(() => 0);
        if (added === 0 || replay === 'single-shot') throw failure;
      }
      return action();
    },
  };
}

/**
 * The whole process shares one. A second would find nothing to add that the first hasn't added, and take its action for
 * hopeless.
 */
export const systemCertificates = lazy(() =>
  createSystemCertificateMerge({ markTimeline: (mark) => void performance.mark(mark) }),
);

/** The PEM texts of the authorities that the system trusts. */
export function readSystemCertificates(notBefore: Promise<unknown>): Promise<string[]> {
  const worker = new Worker(`(${readCertificatesInWorker.toString()})()`, { eval: true });
  worker.unref();
  const release = () => worker.postMessage('release');
  notBefore.then(release, release);
  return new Promise((resolve, reject) => {
    worker.once('message', (certificates: unknown) => {
      if (isStringArray(certificates)) resolve(certificates);
      else reject(new TypeError('The system certificate reader returned a non-string list.'));
    });
    worker.once('error', reject);
    worker.once('exit', (code) =>
      reject(new Error(`The system certificate reader exited with code ${code}.`)),
    );
  });
}

/** More authorities help against these. An expired certificate stays expired. */
const UNKNOWN_AUTHORITY_CODES = [
  'UNABLE_TO_VERIFY_LEAF_SIGNATURE',
  'UNABLE_TO_GET_ISSUER_CERT',
  'UNABLE_TO_GET_ISSUER_CERT_LOCALLY',
  'SELF_SIGNED_CERT_IN_CHAIN',
  'DEPTH_ZERO_SELF_SIGNED_CERT',
  'CERT_UNTRUSTED',
];

const isUnknownAuthority = (failure: unknown): boolean =>
  isOneOf(UNKNOWN_AUTHORITY_CODES, findErrorCodeToken(failure));
