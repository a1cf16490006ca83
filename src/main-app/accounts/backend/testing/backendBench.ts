import { createHash } from 'node:crypto';
import { readClientEnvironment } from '../../../../foundation/model/addresses/clientEnvironment.ts';
import { openBench, type StartOptions } from '../../auth/testing/authBench.ts';
import { accountBackendClientDeps, type AccountFacts } from '../accountClients.ts';

export const MACHINE_ID = 'machine-of-the-tests';

/** The app's way to the local cloud: real sign-in, real sockets. */
export async function openBackendBench(options: StartOptions = {}) {
  const bench = await openBench();
  const { cloud } = bench;
  const auth = bench.start(options);
  const facts: AccountFacts = {
    backend: readClientEnvironment({ TAMB_BACKEND_URL: cloud.addresses.backend }, 'desktop', 'linux').backend,
    fetch,
    getMachineId: async () => MACHINE_ID,
    featureGateOverrides: new Map(),
    ensureMivrenAuthService: async () => auth,
  };
  return {
    ...bench,
    auth,
    facts,
    access: accountBackendClientDeps(facts),
    async signIn(email: string) {
      bench.user.email = email;
      const status = await auth.addMivrenAccount();
      return status.kind === 'logged-in' ? (status.authId ?? '') : '';
    },
    /** The headers of the calls so far. */
    async sent(call: string) {
      return (await cloud.control.calls({ call })).map(({ headers }) => headers);
    },
  };
}

export type BackendBench = Awaited<ReturnType<typeof openBackendBench>>;

/** The form in which the cloud records a token that was sent. */
export const recordedBearer = (accessToken: string): string =>
  `sha256:${createHash('sha256').update(`Bearer ${accessToken}`).digest('hex').slice(0, 16)}`;
