import type { Handle } from '../../foundation/clock.ts';
import type { PortSession } from '../../foundation/edge/portSession.ts';
import { createCommandLayer, type DispatchCommand } from '../commands/commandLayer.ts';
import { isOnePasswordInstalled } from '../../foundation/system/onePasswordApp.ts';
import { createSenderMachineIdCell } from '../commands/senderMachineId.ts';
import { createServerTurnRefresher } from '../commands/serverTurnRefresh.ts';
import type { GatewayPauseArgs } from '../../contracts/coordinator/gatewayPause.ts';
import type { PageEvents } from '../../contracts/coordinator/pageEvents.ts';
import {
  COORDINATOR_METHODS,
  type CoordinatorMethod,
  declarationOf,
  PAGE_METHODS,
  type PageMethod,
} from '../../contracts/coordinator/methodTable.ts';
import type { SourceFailure } from '../../contracts/coordinator/sourceFailure.ts';
import { payloadMapped } from '../../foundation/validate/payload.ts';
import { rpcUnknown } from '../../foundation/validate/rpcValidator.ts';
import { createTambGatewayClient, type GatewayClientDeps } from '../gateway/client.ts';
import { createGatewayTiming, type GatewayTimingOptions } from '../gateway/timing.ts';
import type { HostControl } from '../hostControl.ts';
import { createMethodDispatcher, type MethodTable } from '../methodDispatcher.ts';
import { createGatewayEventRouting, type PostToPages } from './gatewayEvents.ts';
import { AgentHarnessTracker } from './harnessTracker.ts';
import { createHostRequests } from './hostRequests.ts';
import { listedAgentsOf } from './listedAgents.ts';
import { createPageEmitters } from './pageEmitters.ts';
import { createPageRequests, type DispatchRequest } from './pageRequests.ts';
import type { CreateTranscriptTail, DaemonSupervisor, StartBoxWorker } from './ports.ts';
import { createRosterKeeper } from './rosterKeeper.ts';
import { RosterOrder } from './rosterOrder.ts';
import { createServerFeedForwarder } from './serverFeed.ts';
import { createSlotAgents } from './slotAgents.ts';
import { createTailPaths } from './tailPaths.ts';

export interface SlotRuntimeDeps extends Pick<GatewayClientDeps, 'isInducedOffline' | 'sendsPlainly'> {
  host: HostControl;
  post: PostToPages;
  log(line: string): void;
  createTail?: CreateTranscriptTail;
  supervisor?: DaemonSupervisor;
  startBoxWorker?: StartBoxWorker | undefined;
  timing?: GatewayTimingOptions;
}

export interface SlotRuntime {
  dispatchPageRequest: DispatchRequest;
  dispatchHostRequest: DispatchRequest;
  /** Tells a new page how things stand. */
  greet(page: PortSession<SourceFailure>): void;
  dispose(): void;
}

/** Everything that the coordinator does for one account: it decides who answers which request. */
export function createSlotRuntime(deps: SlotRuntimeDeps): SlotRuntime {
  const { host, post, log, supervisor = null } = deps;
  const timing = createGatewayTiming(deps.timing);
  const tracker = new AgentHarnessTracker();
  const order = new RosterOrder();
  const agents = createSlotAgents();
  const machineId = createSenderMachineIdCell({ log, clock: timing.clock });

  const feed = createServerFeedForwarder({
    isRequired: (agentId) => tracker.requiredAgents.has(agentId),
    postRequired: (state) => post('server-agent-state', state),
    postTeam: (state) => post('team-agent-state', state),
    postServerFeed(state) {
      post('server-feed', state);
      const { isLive, isAfterGap } = state;
      host.report({ kind: 'server-feed', isLive });
      if (isAfterGap) host.report({ kind: 'server-roster-changed' });
    },
    clock: timing.clock,
  });
  const noteRoster = (rows: unknown, options?: { isWhole: boolean }) => {
    const { addedTemporal, staleBoxAutomations, unlisted } = tracker.noteRoster(rows, options);
    feed.withdrawUnrequired();
    const [listed, isWhole = false] = [listedAgentsOf(rows), options?.isWhole];
    if (listed.length > 0 || isWhole) host.report({ kind: 'agents-listed', agents: listed, isWhole });
    if (addedTemporal) tail?.noteRequiredAgentsChanged();
    if (unlisted.length > 0) void roster.doubt(unlisted);
    for (const agentId of staleBoxAutomations) void refresher.refresh(agentId, ['automations']);
  };

  const gateway = createTambGatewayClient({
    ...deps,
    resolveTraceRoot: host.resolveTraceRoot,
    timing,
    onEvent: (event) => routeEvent(event),
    onStreamConnected() {
      order.begin();
      supervisor?.noteBoxConnected();
      post('gateway-stream', { isLive: true });
    },
    onStreamLost: () => post('gateway-stream', streamState()),
    onStreamOutlook: () => post('gateway-stream', streamState()),
    onWaking: () => post('box-waking', {}),
  });
  const streamState = (): PageEvents['gateway-stream'] => ({
    isLive: gateway.isStreamLive(),
    ...(gateway.isBoxAsleep() && { isAsleep: true }),
    ...(gateway.isWayUnknown() && { isWayUnknown: true }),
  });
  const dispatchCommand = createCommandLayer({
    gateway,
    host,
    tracker,
    lookUpAgent: (agentId) => roster.lookUp(agentId),
    ensureRoster: (options) => roster.ensure(options),
    readMachineId: machineId.read,
    isOnePasswordInstalled,
    noteNewAgent: (row) => noteRoster([row]),
    clock: timing.clock,
    log,
  });
  const dispatchHostCommand: DispatchCommand = async (method, args, options) => {
    if (method === 'noteNetworkReturn') return gateway.noteNetworkReturn();
    if (method === 'noteBoxAsleep') return gateway.noteBoxAsleep();
    // The caller doesn't wait for the new stream, which may never come.
    if (method === 'reconnectGateway') return void gateway.forceReconnect().catch(() => {});
    if (method === 'setGatewayPaused') return gateway.setPaused(args as GatewayPauseArgs);
    return roster.dispatchCommand(method, args, options);
  };
  const readForServerTurn = (method: PageMethod) => (of: { id: string }) =>
    dispatchCommand(method, of, { demand: 'background' });
  const refresher = createServerTurnRefresher({
    ...createPageEmitters(post),
    reads: {
      getAgentAutomations: readForServerTurn('getAgentAutomations'),
      getAgentWorkflows: readForServerTurn('getAgentWorkflows'),
      getSubagents: readForServerTurn('getSubagents'),
    },
    isGatewayLive: gateway.isStreamLive,
    isServedByServer: (agentId) => tracker.requiredAgents.has(agentId),
    log,
  });

  const tail =
    deps.createTail?.({
      host,
      log,
      requiredAgents: tracker.requiredAgents,
      postTranscript: (event) => post('transcript', event),
      noteActive(isActive) {
        const source = isActive ? 'server' : 'gateway';
        post('transcript-source', { source });
        host.report({ kind: 'transcript-source', source });
      },
      noteWatchConnected: feed.noteWatchConnected,
      noteWatchDisconnected: feed.noteWatchDisconnected,
      forwardState(frame) {
        feed.forward(frame);
        // The host hears of no withdrawal: a question stays open while the line is down.
        host.report({ kind: 'agent-status', frame });
      },
      refresh: (agentId, families) => void refresher.refresh(agentId, families),
      post(family, payload) {
        post(family, payload);
        if (family === 'server-roster-changed') host.report({ kind: 'server-roster-changed' });
      },
    }) ?? null;
  const roster = createRosterKeeper({ dispatchCommand, tracker, host, agents, noteRoster, log });
  const routeEvent = createGatewayEventRouting({
    tracker,
    order,
    agents,
    post,
    noteRoster,
    noteCompleteRoster() {
      roster.noteCompleteRoster();
      host.report({ kind: 'roster-census', ...tracker.agentCounts() });
    },
    catchUpWithRoster: roster.catchUp,
    isServerTailActive: () => tail?.isActive() ?? false,
  });

  const dispatch = createMethodDispatcher(roster.dispatchCommand, methodTable(PAGE_METHODS));
  const dispatchForHost = createMethodDispatcher(dispatchHostCommand, methodTable(COORDINATOR_METHODS));
  const readTail = createTailPaths({ dispatch, tracker, lookUpAgent: roster.lookUp, agents, tail, log });
  void gateway.runEventLoop();

  let running: Handle | undefined;
  const boxWorker = {
    start() {
      running ??= deps.startBoxWorker?.({
        resolveConnection: gateway.resolveConnection,
        readMachineId: machineId.read,
      });
    },
    stop() {
      running?.dispose();
      running = undefined;
    },
  };
  boxWorker.start();

  return {
    dispatchPageRequest: createPageRequests({
      dispatch,
      readTail,
      tail,
      agents,
    }),
    dispatchHostRequest: createHostRequests({
      dispatch: dispatchForHost,
      readTail,
      tail,
      supervisor,
      boxWorker,
      acceptMachineId: machineId.accept,
      isGatewayLive: gateway.isStreamLive,
      log,
    }),
    greet(page) {
      page.postEvent('gateway-stream', streamState());
      page.postEvent('transcript-source', { source: tail?.isActive() ? 'server' : 'gateway' });
      page.postEvent('server-feed', { isLive: feed.isLive() });
      feed.repeat();
      void roster.seed((seed) => page.postEvent('agents-roster-seed', seed));
    },
    dispose() {
      boxWorker.stop();
      gateway.close();
      tail?.dispose();
    },
  };
}

const noArgs = payloadMapped(rpcUnknown(), () => null);

const methodTable = (methods: readonly CoordinatorMethod[]): MethodTable =>
  new Map(
    methods.map((method) => {
      const { args, nameInBox = method } = declarationOf(method) ?? {};
      return [method, { method: nameInBox, schema: args ?? noArgs }];
    }),
  );
