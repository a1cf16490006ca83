import { join } from 'node:path';
import type { BoxGatewayDescriptor } from '../../contracts/host/gatewayDescriptor.ts';
import { DAY_MS } from '../../foundation/timing/durations.ts';
import type { HostCore } from '../../main-core/hostCore.ts';
import { TambBoxRunState } from '../../proto/duzaziru/v1/box_pb.js';
import { backendAccessForScope } from '../accounts/backend/accountClients.ts';
import type { BackendAccess, FeatureGates } from '../accounts/backend/backendAccess.ts';
import type { ClockLead } from '../accounts/backend/clockLead.ts';
import type { AccountTracker } from '../accounts/accountTracker.ts';
import { assembleConnector } from './connection/assembleConnector.ts';
import { type BackendConnector, createBackendConnector } from './connection/backendConnector.ts';
import {
  type BoxConnectionBroadcaster,
  createBoxConnectionBroadcaster,
} from './connection/connectionBroadcaster.ts';
import type { BoxConnector } from './connection/connector.ts';
import { createDaemonCredentials } from './connection/daemonCredentials.ts';
import { createGatewayDescriptorCache } from './connection/descriptorCache.ts';
import { createFixedGatewayConnector } from './connection/fixedGatewayConnector.ts';
import type { GatewayBearerSource } from './connection/gatewayBearer.ts';
import { createUserComputerMint } from './connection/userComputerCredential.ts';
import type { CoordinatorMainDataLegs } from './coordinator/mainDataLegs.ts';
import type { BackendObservation } from './presence/backendReturn.ts';
import { type BoxPresence, createBoxPresence } from './presence/boxPresence.ts';
import type { BoxRunState } from './presence/parkState.ts';

/** The way to the user's box, and what this computer's user wants of it. */
export interface BoxLink {
  connector: BoxConnector;
  presence: BoxPresence;
  connections: BoxConnectionBroadcaster;
}

export interface BoxLinkDeps {
  core: HostCore;
  accounts: AccountTracker;
  /** Access to the backend, as the account that is signed in. */
  access: BackendAccess;
  gatewayBearer: GatewayBearerSource;
  clockLead: Pick<ClockLead, 'localTimeOf'>;
  gates: FeatureGates;
  legs: CoordinatorMainDataLegs;
  noteBackendUpdateRequirement(isRequired: boolean): void;
  /** Whether something is under way that the user's absence must not end. */
  isAwayParkHeld(): boolean;
  noteBackendObservation(observation: BackendObservation): void;
  /** Puts a developer's tools in front of the connector. */
  wrapConnector?(connector: BoxConnector): BoxConnector;
  /** Called with each way to the present account's box that is handed out, including stored and fixed ones. */
  onRoute?(descriptor: BoxGatewayDescriptor): void;
}

const STORED_ROUTE_HOLDS_MS = 7 * DAY_MS;

const RUN_STATES: Readonly<Record<TambBoxRunState, BoxRunState>> = {
  [TambBoxRunState.UNSPECIFIED]: 'unknown',
  [TambBoxRunState.ABSENT]: 'absent',
  [TambBoxRunState.HIBERNATED]: 'hibernated',
  [TambBoxRunState.RUNNING]: 'running',
  [TambBoxRunState.STARTING]: 'starting',
};

export function createBoxLink(deps: BoxLinkDeps): BoxLink {
  const { core, accounts, legs, clockLead } = deps;
  const { clock, environment, folders, secrets } = core;
  const { power } = core.runtime.system;
  const connections = createBoxConnectionBroadcaster();
  const access = () => {
    const account = accounts.current();
    return account ? backendAccessForScope(deps.access, account.scope) : deps.access;
  };
  const mintUserComputer = createUserComputerMint(clockLead);
  const { url, ...fixed } = environment.hostGateway;
  const credentials = createDaemonCredentials({
    access,
    mintUserComputer,
    isIsolatedDeployment: environment.isolatedDeployment !== null,
    clock,
    clockLead,
  });

  const presence = createBoxPresence({
    gates: deps.gates,
    legs,
    broadcaster: connections,
    isWindowFocused: () => core.runtime.windows.all().some(({ state }) => state.isFocused),
    readScreenLock: () => power.isLocked(),
    systemIdleMs: () => power.idleSeconds() * 1000,
    onUserBack(fn) {
      const stops = [power.on('unlock', fn), power.on('user-back', fn)];
      return () => stops.forEach((stop) => stop());
    },
    isAwayParkHeld: deps.isAwayParkHeld,
    async lookAtBox() {
      if (accounts.current() && !url) await backend.ensureBox({ wake: false, supportsAsleepBox: true });
    },
    clock,
  });
  const backend: BackendConnector = createBackendConnector({
    ...deps,
    access,
    accountGeneration: accounts.generation,
    parkMode: presence.awayPark.parkMode,
    credentials,
    onEnsured: ({ box }) => presence.awayPark.observe(RUN_STATES[box.runState] ?? 'unknown'),
    clock,
  });
  const telling = (bare: BoxConnector): BoxConnector => {
    const connector = deps.wrapConnector?.(bare) ?? bare;
    return {
      ...connector,
      async connect(request) {
        const account = accounts.current();
        const descriptor = await connector.connect(request);
        if (accounts.current() === account) deps.onRoute?.(descriptor);
        return descriptor;
      },
    };
  };
  if (url)
    return {
      connector: telling(createFixedGatewayConnector({ url, ...fixed }, { access, mintUserComputer })),
      presence,
      connections,
    };

  const connector = assembleConnector({
    connector: backend,
    presence,
    broadcaster: connections,
    route: {
      cache: createGatewayDescriptorCache({
        path: join(folders.userData, 'gateway-descriptor.json'),
        codec: {
          isAvailable: secrets.isEncryptedStorageAvailable,
          encrypt: core.runtime.secrets.seal,
          decrypt: core.runtime.secrets.open,
        },
        maxAgeMs: STORED_ROUTE_HOLDS_MS,
        clock,
      }),
      accountScope: () => accounts.current()?.scope,
      accountGeneration: accounts.generation,
      clock,
    },
    bearer: { source: deps.gatewayBearer, clock, clockLead },
  });
  return { connector: telling(connector), presence, connections };
}
