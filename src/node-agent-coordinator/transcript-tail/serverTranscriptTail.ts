import type { Clock } from '../../foundation/clock.ts';
import { createKeyedTaskQueue } from '../../foundation/tasks/taskQueue.ts';
import type { TailSurroundings, TranscriptTail } from '../routing/ports.ts';
import { createWatchEvents } from '../server-events/watchEvents.ts';
import type { AgentState } from './agentState.ts';
import { createAgentStates } from './agentStates.ts';
import { createBackendReturnTracker } from './backendReturn.ts';
import { createCatchUp } from './catchUp.ts';
import { createFrameDispatch } from './frames.ts';
import { createLegacyRole } from './legacyRole.ts';
import { compareTranscriptParity } from './parity.ts';
import { rereadProvisionalRows } from './provisionalReread.ts';
import { sharingReadsAhead } from './readAhead.ts';
import { createTranscriptReads } from './reads.ts';
import { createRowBodies } from './rowBodies.ts';
import { createRowsBatches } from './rowsBatch.ts';
import type { TailWork } from './tailWork.ts';
import { createTailTiming } from './timing.ts';
import { createTranscriptBackend, type TranscriptBackend } from './transcriptBackend.ts';
import { createWatchAttempts } from './watchAttempt.ts';
import { createWatchLoop } from './watchLoop.ts';
import { createWatchPresence } from './watchPresence.ts';

export type ServerTranscriptTail = TranscriptTail;

/** Reads transcripts from the backend, and keeps the pages' copies in step with it. */
export function createServerTranscriptTail(
  surroundings: TailSurroundings,
  options: { clock?: Clock; backend?: TranscriptBackend } = {},
): ServerTranscriptTail {
  const { host, log, requiredAgents } = surroundings;
  const timing = createTailTiming(options.clock);
  const lifetime = new AbortController();
  const tracker = createBackendReturnTracker(host.report);
  const client = options.backend ?? createTranscriptBackend({ host, listDeadline: timing.listDeadline });
  const backend: TranscriptBackend = {
    ...client,
    async list(request, signal) {
      const listing = await client.list(request, signal);
      tracker.noteAnswered();
      return listing;
    },
  };

  const requires = (agentId: string) => requiredAgents.has(agentId);
  const isNeeded = () => requiredAgents.size > 0 || legacy.mayServe();
  const states = createAgentStates({ clock: timing.clock, post: surroundings.postTranscript, log });
  const queue = createKeyedTaskQueue();
  const work: TailWork = {
    backend,
    states,
    queue,
    resolveBodies: createRowBodies({ backend, log }),
    serves: (agentId) => requires(agentId) || legacy.isServing(),
    requires,
    log,
    noteRowLost: (row) => host.report({ kind: 'tail-row-lost', ...row }),
    timing,
  };
  const legacy = createLegacyRole({
    recovery: timing.recovery,
    log,
    onActiveChange: surroundings.noteActive,
    onFallenBack: () => states.drop(states.all().filter((state) => !requires(state.agentId))),
    onRecovered() {
      if (attempts.isConnected()) legacy.noteConnected();
      else loop.resume();
    },
  });
  const batches = createRowsBatches(work, lifetime.signal);
  const catchUp = createCatchUp(work, batches);
  let foreground: string | null = null;
  const noteForeground = (agentId: string) => {
    foreground = agentId;
    catchUp.noteForeground(agentId);
  };

  const isSettled = (state: AgentState) =>
    state.pendingBodies.size === 0 &&
    state.provisional.size === 0 &&
    state.agentId !== foreground &&
    !queue.isBusy(state.replicaKey);
  const presence = createWatchPresence({
    notice: timing.disconnectNotice,
    onConnected: surroundings.noteWatchConnected,
    onDisconnected: surroundings.noteWatchDisconnected,
  });
  const attempts = createWatchAttempts({
    work,
    tracker,
    isNeeded,
    noteGate(isOn) {
      if (!isOn) legacy.fallBack('gate off', { isRecoverable: false });
    },
    onConnected(watch) {
      legacy.noteConnected();
      presence.connected(watch);
    },
    onDisconnected: presence.disconnected,
    onReplayed(state) {
      if (state.provisional.size > 0) void rereadProvisionalRows({ work, batches }, state, lifetime.signal);
    },
    settle: (state, signal) => queue.run(state.replicaKey, () => batches.settle(state, signal)),
    dispatch: createFrameDispatch({ work, batches, takeOther: createWatchEvents(surroundings) }),
    evict: () => states.evict(isSettled),
  });
  const loop = createWatchLoop({
    attempts,
    tracker,
    backend,
    isNeeded,
    fallBack: legacy.fallBack,
    timing,
    log,
  });
  const read = sharingReadsAhead(
    createTranscriptReads({
      work,
      batches,
      catchUp,
      lifetime: lifetime.signal,
      resumeWatch: loop.resume,
      replaceStream: attempts.replaceSoon,
    }),
  );

  loop.start();

  return {
    isActive: (of) => !lifetime.signal.aborted && (of ? work.serves(of.agentId) : legacy.isServing()),
    getAgentTranscriptTail: read,
    openAgentTail(asked, signal) {
      if (!asked.background) noteForeground(asked.id);
      return read(asked, signal);
    },
    noteSecondOpinion({ id, background = false }, { gateway, server }) {
      host.report({
        kind: 'transcript-store-parity',
        agentId: id,
        ...compareTranscriptParity(gateway.entries, server.entries),
        readReason: background ? 'background' : 'open',
        painted: !background,
      });
    },
    noteMountedAgent: ({ id }) => noteForeground(id),
    noteTranscriptOpened({ id, sessionId }) {
      noteForeground(id);
      if (requires(id)) catchUp.noteOpened(states.lookUp(id, sessionId));
    },
    noteBackendReturn: tracker.noteReturn,
    noteNetworkReturn: () => loop.interrupt('network-return'),
    noteTeamChanged: () => loop.interrupt('team-changed'),
    noteRequiredAgentsChanged: loop.resume,
    dispose() {
      lifetime.abort();
      loop.dispose();
      legacy.dispose();
      catchUp.dispose();
      presence.dispose();
      states.drop(states.all());
    },
  };
}
