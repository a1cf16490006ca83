import type { DesktopBridge, TakePort } from '../../../contracts/bridges/desktopBridge.ts';
import { EdgeCallFailure } from '../../../foundation/edge/edgeCallFailure.ts';
import type { EdgeReplyEnvelope } from '../../../foundation/edge/declaration.ts';
import type { AuthStatus } from '../../../contracts/host/authStatus.ts';
import type { BootSnapshot } from '../../../contracts/host/bootSnapshot.ts';
import { withoutShownAccount } from '../../../contracts/host/shownAccount.ts';
import { createTestCoordinator, type TestCoordinator } from './testCoordinator.ts';

type Handler = (args: Record<string, unknown>) => unknown;

const boot = {
  experiments: { featureGates: {}, accountSlot: null },
  theme: { preference: 'system', resolved: 'light' },
  language: { preference: 'system', resolved: 'en' },
  mainEdge: 'served',
} as unknown as BootSnapshot;

/** The host behind a page: who is signed in, their coordinators, and what pages keep. It outlives the page. */
export function createTestHost(first: string | null = 'ada') {
  const stored = new Map<string, string>();
  const coordinators = new Map<string, TestCoordinator>();
  const listeners = new Map<string, Set<(payload: unknown) => void>>();
  let signedIn = first;
  let takePort: TakePort | null = null;

  const status = (): AuthStatus =>
    signedIn === null ? { kind: 'logged-out' } : { kind: 'logged-in', authId: signedIn, profileReady: true };
  const coordinatorOf = (slot: string) => {
    const known = coordinators.get(slot) ?? createTestCoordinator(slot);
    coordinators.set(slot, known);
    return known;
  };
  const sendPort = (slot: string | null = signedIn) => {
    if (slot !== null) takePort?.(coordinatorOf(slot).attach(), slot);
  };

  const handlers: Record<string, Handler> = {
    getMivrenAuthStatus: status,
    getMivrenLoginFlight: () => null,
    getExperimentsSnapshot: () => boot.experiments,
    getMivrenSelectedTeam: () => ({ selectedTeamId: null, fallback: null }),
    getOnboardingSeen: () => true,
    getOrvoBotTermsRecord: () => ({ seenAtMs: null }),
    setViewingAgent: () => null,
    setComposingAgent: () => null,
    signalBoxIntent: () => null,
    readServerRoster: () => ({ status: 'disabled' }),
    listOrvoBotTeamAgents: () => [],
    getWindowState: () => ({ isFullscreen: false, isMaximized: false }),
    readClientPersistence: ({ key }) => stored.get(key as string) ?? null,
    readManyClientPersistence: ({ include }) =>
      Object.fromEntries(
        [...stored].filter(([key]) => (include as string[]).some((start) => key.startsWith(start))),
      ),
    writeClientPersistence: ({ key, value }) => void stored.set(key as string, value as string),
    removeClientPersistence: ({ key }) => void stored.delete(key as string),
    listClientPersistenceKeys: ({ prefix }) =>
      [...stored.keys()].filter((key) => key.startsWith(prefix as string)),
    clearLocalToolApprovals: () => null,
    reportClientFailure: () => null,
  };
  const bridge: DesktopBridge = {
    args: [],
    boot,
    guests: { ask: async () => null, onEvent: () => () => {} },
    frames: { onLost: () => () => {}, onMenu: () => () => {} },
    edge: {
      async invoke(channel, payload): Promise<EdgeReplyEnvelope> {
        const args = withoutShownAccount(payload) as Record<string, unknown>;
        const method = channel.slice('tamb:main:call:'.length);
        const handler = handlers[method];
        if (!handler)
          return { ok: false, failure: { code: 'source/capability-unavailable', detail: method } };
        try {
          return { ok: true, value: await handler(args) };
        } catch (error) {
          if (!(error instanceof EdgeCallFailure)) throw error;
          return { ok: false, failure: { code: error.code, detail: error.detail } };
        }
      },
      on(channel, listener) {
        const all = listeners.get(channel) ?? new Set();
        listeners.set(channel, all.add(listener));
        return () => void all.delete(listener);
      },
    },
    ports: {
      claim(onPort) {
        takePort = onPort;
        return {
          request: async () => sendPort(),
          release() {
            takePort = null;
          },
        };
      },
    },
    local: { getZoomFactor: () => 1, pathOf: async () => null },
    startup: { noteAlive() {}, noteBootGateLanded() {} },
    faults: { report() {} },
    traces: { connect() {} },
  };

  return {
    bridge,
    handlers,
    stored,
    coordinatorOf,
    sendPort,
    emit(event: string, payload: unknown) {
      for (const listener of listeners.get(`tamb:main:event:${event}`) ?? []) listener(payload);
    },
    signIn(slot: string | null) {
      signedIn = slot;
      this.emit('mivren-auth-status-changed', status());
    },
  };
}

export type TestHost = ReturnType<typeof createTestHost>;
