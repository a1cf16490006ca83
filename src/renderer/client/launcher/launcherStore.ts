import type { Clock } from '../../../foundation/clock.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { createDebouncePolicy } from '../../../foundation/timing/debounce.ts';
import { captureError } from '../../platform/errorReports.ts';
import type { ClientModule, ClientSession } from '../clientModule.ts';
import type { SelectionStore } from '../selection/selection.ts';
import type { CoordinatorSource } from '../transport/source.ts';
import type { Creation, CreationHandle, CreationRequest } from './creation.ts';

// The launcher is `closed`, `choosing` whom to write to, or `staging` a Bot or group that is being made. There is one
// creation at most, and it outlives the launcher: selecting a chat closes the launcher and abandons the creation, which
// goes on unseen; opening the launcher shows it again. Only `acknowledgeOutcome`, a newer creation and a change of
// account withdraw it, and a withdrawn creation must send nothing.

export interface LauncherSnapshot {
  phase: 'closed' | 'choosing' | 'staging';
  creation: Creation | null;
  /** `count` grows with each `open`, so that a launcher that is open takes the focus again. */
  opening: { count: number; isGroupMode: boolean };
  createBotRequest: 'teammate' | null;
  /** A new Bot that is being asked to greet, until its conversation begins. */
  startingAgentId: string | null;
}

export interface LauncherActions {
  open(options?: { isGroupMode?: boolean }): void;
  close(): void;
  beginCreation(request: CreationRequest): CreationHandle;
  /** The next creation makes a Bot of its own, even if it asks for the same as the last. */
  releaseRetryIdentity(): void;
  /** The user has seen that the creation failed or takes long, and is done with it. */
  acknowledgeOutcome(): void;
  noteChatContent(chat: { agentId: string; hasEntries: boolean; isTranscriptErrored: boolean }): void;
  clearAwaitingFirstMessage(agentId: string): void;
  /** Asks a new Bot to greet, unless its conversation has begun or its greeting is held. Never rejects. */
  kickstartAwaitingFirstMessage(agentId: string): Promise<void>;
  noteTeamBotAdded(agentId: string): void;
  noteTeamBotCreated(agentId: string): void;
  /** Opens the launcher, which takes the request and makes the Bot. */
  requestCreateBot(kind: 'teammate'): void;
  takeCreateBotRequest(): 'teammate' | null;
}

export interface LauncherStore extends LauncherActions {
  snapshots: CellView<LauncherSnapshot>;
}

export interface LauncherDeps {
  clock: Clock;
  session: Pick<ClientSession, 'accountScope'>;
  source: Pick<CoordinatorSource, 'kickstartAgent'>;
  selection: Pick<SelectionStore, 'snapshots' | 'readCurrentAgentId' | 'readSelectCount'>;
}

const STILL_CREATING_AFTER_MS = 20_000;

const closed: LauncherSnapshot = {
  phase: 'closed',
  creation: null,
  opening: { count: 0, isGroupMode: false },
  createBotRequest: null,
  startingAgentId: null,
};

export function createLauncherModule(deps: LauncherDeps): ClientModule<{ launcher: LauncherStore }> {
  const { clock, session, source, selection } = deps;
  const state = createCell(closed, { name: 'launcher' });
  const change = (fields: Partial<LauncherSnapshot>) => state.update((before) => ({ ...before, ...fields }));
  const awaitingFirstMessage = new Set<string>();
  let retryIdentity: { key: string; clientNonce: string } | null = null;
  let running: CreationHandle | null = null;
  let seenSelectCount = selection.readSelectCount();

  const watchTime = createDebouncePolicy({
    name: 'launcher-still-creating',
    delayMs: STILL_CREATING_AFTER_MS,
    clock,
  }).wrap(() => {
    const { creation } = state.get();
    if (creation && !creation.outcome) change({ creation: { ...creation, outcome: 'timed-out' } });
  });

  const endCreation = () => {
    running = null;
    change({ creation: null, ...(state.get().phase === 'staging' && { phase: 'choosing' }) });
  };

  function beginCreation({ retryKey, ...request }: CreationRequest): CreationHandle {
    const scope = session.accountScope();
    const key = `${request.kind}:${retryKey ?? request.name}`;
    if (retryIdentity?.key !== key) retryIdentity = { key, clientNonce: crypto.randomUUID() };
    const { clientNonce } = retryIdentity;
    let madeId: string | null = null;
    const amend = (fields: Partial<Creation>) => {
      const { creation } = state.get();
      if (running === handle && creation) change({ creation: { ...creation, ...fields } });
    };
    const handle: CreationHandle = {
      clientNonce,
      stage({ name, look }) {
        amend({ name, look });
        if (running === handle && state.get().phase === 'choosing') change({ phase: 'staging' });
      },
      setAgentId(agentId) {
        if (running !== handle) return;
        madeId = agentId;
        retryIdentity = null;
        awaitingFirstMessage.add(agentId);
      },
      noteSendingFirstMessage() {
        if (madeId !== null) awaitingFirstMessage.delete(madeId);
      },
      fail: (failure, failureReason) => amend({ outcome: 'failed', failure, failureReason }),
      finish() {
        if (running === handle) endCreation();
      },
      isWithdrawn: () => running !== handle,
      isAbandoned: () => running !== handle || state.get().phase === 'closed',
      isCurrentAccount: () => !scope.aborted,
    };
    running = handle;
    const originAgentId = selection.readCurrentAgentId();
    change({ creation: { ...request, clientNonce, startedAtMs: clock.now(), originAgentId } });
    watchTime();
    return handle;
  }

  const open: LauncherActions['open'] = ({ isGroupMode = false } = {}) => {
    // Only chats chosen from now on close the launcher. An account that comes while no chat is open counts as a choice
    // too, but tells nobody.
    seenSelectCount = selection.readSelectCount();
    change({
      phase: state.get().creation?.look ? 'staging' : 'choosing',
      opening: { count: state.get().opening.count + 1, isGroupMode },
    });
  };
  const close = () => {
    if (state.get().phase !== 'closed') change({ phase: 'closed' });
  };
  const endStart = (agentId: string) => {
    if (state.get().startingAgentId === agentId) change({ startingAgentId: null });
  };
  const clearAwaitingFirstMessage = (agentId: string) => void awaitingFirstMessage.delete(agentId);

  // The roster also moves the selection, such as to a first Bot; only a choice of the user's closes the launcher.
  const stopFollowing = selection.snapshots.subscribe(() => {
    if (seenSelectCount === selection.readSelectCount()) return;
    seenSelectCount = selection.readSelectCount();
    close();
  });

  const launcher: LauncherStore = {
    snapshots: state,
    open,
    close,
    beginCreation,
    releaseRetryIdentity() {
      retryIdentity = null;
    },
    acknowledgeOutcome: endCreation,
    noteChatContent({ agentId, hasEntries, isTranscriptErrored }) {
      if (hasEntries) clearAwaitingFirstMessage(agentId);
      if (hasEntries || isTranscriptErrored) endStart(agentId);
    },
    clearAwaitingFirstMessage,
    async kickstartAwaitingFirstMessage(id) {
      if (!awaitingFirstMessage.delete(id)) return;
      const scope = session.accountScope();
      change({ startingAgentId: id });
      await source
        .kickstartAgent({ id })
        .catch((error: unknown) => captureError(error, { area: 'agent_launch', level: 'warning' }));
      if (!scope.aborted) endStart(id);
    },
    noteTeamBotAdded: clearAwaitingFirstMessage,
    noteTeamBotCreated: clearAwaitingFirstMessage,
    requestCreateBot(createBotRequest) {
      open();
      change({ createBotRequest });
    },
    takeCreateBotRequest() {
      const { createBotRequest } = state.get();
      if (createBotRequest) change({ createBotRequest: null });
      return createBotRequest;
    },
  };

  const reset = () => {
    running = null;
    retryIdentity = null;
    awaitingFirstMessage.clear();
    state.set(closed);
  };
  const dispose = () => {
    stopFollowing();
    watchTime.dispose();
    reset();
  };
  return { members: { launcher }, ports: {}, lifecycle: { reset, dispose } };
}
