import { join } from 'node:path';
import { filesKeyIdOf } from '../../contracts/daemon/sealedFiles.ts';
import { HEARTBEAT_MS, localExecStatePaths } from '../../contracts/daemon/stateFiles.ts';
import type { Clock } from '../../foundation/clock.ts';
import { errorLogTag } from '../../foundation/errors/errorText.ts';
import { endLostConnections } from '../../foundation/network/lostConnections.ts';
import type { Network } from '../../foundation/network/network.ts';
import { ownAddresses } from '../../foundation/network/ownAddresses.ts';
import { createPollingPolicy } from '../../foundation/timing/polling.ts';
import type { LocalExecutor } from '../executor/executorContract.ts';
import { openTakenRequests } from '../provider/takenRequests.ts';
import type { CloseOptions } from '../provider/userComputerProvider.ts';
import type { DaemonReporting } from './crashReporting.ts';
import { openCredentialFiles } from './credentialFiles.ts';
import { createDiscoveryPublisher } from './discoveryPublisher.ts';
import { startGatewayTransport } from './gatewayTransport.ts';
import { createOwnership, OWNERSHIP_CHECK_MS, type OwnershipLoss } from './ownership.ts';
import { createProviderSet } from './providerSet.ts';
import { watchFiles } from './watchFiles.ts';

export interface DaemonServiceOptions {
  computerId: string;
  stateFolder: string;
  userData: string;
  fileKeyBase64: string | null;
  clientHeaders: Record<string, string>;
  variant: string;
  sendsTenantBearer: boolean;
  generation: number | undefined;
  proxyFingerprint: string | undefined;
  appVersion: string | undefined;
  createExecutor(life: { isRetired(): boolean }): LocalExecutor;
  network: Pick<Network, 'connect'>;
  /** Absent when nothing may be reported. */
  reporting: DaemonReporting | undefined;
  onOwnershipLost(loss: OwnershipLoss): void;
  clock: Clock;
  log(line: string): void;
}

export interface LocalExecDaemonService {
  close(options: CloseOptions): Promise<void>;
}

/** Joins the executor to its two transports, and keeps all three in step with the state files. */
export function createLocalExecDaemonService(options: DaemonServiceOptions): LocalExecDaemonService {
  const { fileKeyBase64, generation, proxyFingerprint, appVersion, clock } = options;
  const log = (line: string) => options.log(`[local-exec-daemon] ${line}`);
  const paths = localExecStatePaths(options.stateFolder);
  const startedAt = clock.now();
  let servingAt: number | undefined;
  let isClosed = false;

  const ownership = createOwnership({ paths, generation, startedAt, clock });
  const isStopping = () => isClosed || ownership.isRetired();
  const executor = options.createExecutor({ isRetired: isStopping });
  const files = openCredentialFiles({ ...options, paths, isStopping, log });
  const inflightCount = () =>
    [gateway, ...providers.all()].reduce((sum, one) => sum + one.inflightCount(), 0);

  const discovery = createDiscoveryPublisher({
    path: paths.discoveryPath,
    record() {
      const rejectedAccountScopes = providers.rejectedAccountScopes();
      return {
        pid: process.pid,
        startedAt,
        servingAt,
        inflightCount: inflightCount(),
        ...(fileKeyBase64 !== null && { filesKeyId: filesKeyIdOf(fileKeyBase64) }),
        generation,
        proxyFingerprint,
        appVersion,
        ...(rejectedAccountScopes.length > 0 && { rejectedAccountScopes }),
      };
    },
    shouldStop: () => isStopping() || ownership.isSuperseded(),
    log,
  });
  const providers = createProviderSet({
    ...options,
    files,
    executor,
    taken: openTakenRequests(paths.takenRequestsPath),
    isSupervised: ownership.isSupervised,
    onInflightChanged: discovery.request,
    onRejected: discovery.request,
  });
  const gateway = startGatewayTransport({
    ...options,
    files,
    executor,
    onCountChanged: discovery.request,
    log,
  });

  const logCheckFailure = (cause: unknown) => log(`standing re-hello check failed: ${errorLogTag(cause)}`);
  const checkStanding = async () => {
    if (isStopping()) return;
    gateway.followConnection();
    providers.followChannels();
    const results = await Promise.all(providers.all().map((provider) => provider.rehelloIfChanged()));
    for (const result of results) if (result.kind === 'failed') logCheckFailure(result.cause);
    servingAt = clock.now();
    discovery.request();
  };
  let addresses = ownAddresses();
  const checkNetwork = async () => {
    const present = ownAddresses();
    if (present === addresses) return;
    const before = addresses.split(' ');
    const hasCome = present.split(' ').some((address) => address && !before.includes(address));
    await endLostConnections({ mayComeBack: !hasCome });
    addresses = present;
    for (const provider of providers.all()) provider.noteNetworkChange();
  };
  const checkOwnership = async () => {
    const loss = ownership.check(inflightCount());
    if (loss) options.onOwnershipLost(loss);
    // This fails while all file descriptors are taken. The next check of the ownership has to come even so.
    else await checkNetwork().catch(() => {});
  };

  const every = (name: string, intervalMs: number, leading: boolean) =>
    createPollingPolicy({ name, intervalMs, leading, clock });
  const standing = every('local-exec-standing', HEARTBEAT_MS, true).start(() =>
    checkStanding().catch(logCheckFailure),
  );
  const owned = every('local-exec-ownership', OWNERSHIP_CHECK_MS, false).start(checkOwnership);
  const watchers = watchFiles({
    [paths.credentialPath]: standing.poke,
    [paths.connectionPath]: standing.poke,
    [join(options.userData, 'settings.json')]: standing.poke,
    [paths.accountRetireMarkerPath]: owned.poke,
    [paths.backendReturnPath]: () => providers.all().forEach((provider) => provider.noteBackendReturn()),
  });

  return {
    async close(closeOptions) {
      isClosed = true;
      for (const handle of [standing, owned, watchers]) handle.dispose();
      // Side by side: a backend that doesn't answer must not keep a command alive.
      await Promise.allSettled([providers.close(closeOptions), gateway.close(), executor.close()]);
      await discovery.clear();
    },
  };
}
