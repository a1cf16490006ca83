import type { DaemonGatewayConnection } from '../../contracts/daemon/gatewayConnection.ts';
import type { Clock } from '../../foundation/clock.ts';
import { errorLogTag } from '../../foundation/errors/errorText.ts';
import type { Network } from '../../foundation/network/network.ts';
import { keepOpen } from '../../foundation/timing/keepOpen.ts';
import { createRetryPolicy } from '../../foundation/timing/retry.ts';
import { areJsonValuesEqual } from '../../foundation/validate/json.ts';
import type { LocalExecutor } from '../executor/executorContract.ts';
import { createUploadSpool } from '../uploads/uploadSpool.ts';
import type { CredentialFiles } from './credentialFiles.ts';
import { type GatewaySession, serveGatewaySocket } from './gatewaySession.ts';

export interface GatewayTransportDeps {
  /** Lets the box tell the account's computers apart. */
  computerId: string;
  files: Pick<CredentialFiles, 'readConnection' | 'refreshConnection'>;
  executor: LocalExecutor;
  network: Pick<Network, 'connect'>;
  stateFolder: string;
  onCountChanged(): void;
  clock: Clock;
  log(line: string): void;
}

/** Keeps a socket open to the user's box, for as long as the connection file names one. */
export function startGatewayTransport(deps: GatewayTransportDeps) {
  const { computerId, files, network, clock, log } = deps;
  const backoff = createRetryPolicy({
    name: 'local-exec-gateway',
    initialDelayMs: 1_000,
    maxDelayMs: 30_000,
    jitter: 'equal',
    mode: 'until-signal',
    clock,
  });
  let used: DaemonGatewayConnection | null = null;
  let session: GatewaySession | undefined;

  /** Whether the box answered. Without an account nobody's consent could be asked, so nothing is served. */
  const serve = async (connection: DaemonGatewayConnection | null, signal: AbortSignal) => {
    const accountScope = connection?.accountScope;
    if (!connection || !accountScope) return false;
    const { openGatewaySocket } = await import('./gatewaySocket.ts');
    const uploads = createUploadSpool(deps.stateFolder);
    const socket = await openGatewaySocket(connection, { computerId, network, uploads, signal });
    const origin = { key: `gateway:${accountScope}`, accountScope, serverAuthoritative: false };
    session = serveGatewaySocket(socket, {
      ...deps,
      uploads,
      executor: () => deps.executor.forOrigin(origin),
    });
    if (signal.aborted) void session.end();
    return (await session.ended).wasWelcomed;
  };
  const line = keepOpen(backoff, async ({ signal, noteAnswered }) => {
    used = files.readConnection();
    const wasWelcomed = await serve(used, signal).catch(() => false);
    session = undefined;
    if (wasWelcomed) return noteAnswered();
    await files
      .refreshConnection()
      .catch((error: unknown) => log(`connection write failed: ${errorLogTag(error)}`));
  });

  return {
    inflightCount: () => session?.inflightCount() ?? 0,
    /** A new token for the same box disturbs neither an open socket nor what runs on it. */
    followConnection() {
      const named = files.readConnection();
      if (areJsonValuesEqual(named, used)) return;
      if (named?.baseUrl === used?.baseUrl && named?.accountScope === used?.accountScope) return;
      void session?.end();
      line.wake();
    },
    async close() {
      line.dispose();
      await session?.end();
    },
  };
}
