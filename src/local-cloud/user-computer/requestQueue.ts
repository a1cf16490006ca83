import { randomUUID } from 'node:crypto';
import { EventEmitter, once } from 'node:events';
import { Code, ConnectError } from '@connectrpc/connect';
import type { Handle } from '../../foundation/clock.ts';
import { onAbort } from '../../foundation/timing/abort.ts';
import {
  OrvoBotUserComputerRemovedDetailSchema,
  UserComputerMethods,
} from '../../proto/duzaziru/v1/user_computer_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import type { CloudParts } from '../parts.ts';
import type { CloudAccount } from '../world/accounts.ts';
import type { ComputerLine, RequestFrame } from './computer.ts';
import { type ComputerCredentials, isRemoved } from './credentials.ts';

const HEARTBEAT_MS = 15_000;
/** Longer than a daemon waits between two attempts to watch. */
const ABSENCE_MS = 3 * HEARTBEAT_MS;

interface QueuedComputer extends ComputerLine {
  /** Each request is sent again until it is acknowledged. */
  queue: Map<string, { id: string; enqueuedAtMs: bigint; frame: { requestId: string; frame: RequestFrame } }>;
  arrivals: EventEmitter;
  presenceToken?: string | undefined;
  /** The daemons that watch now, by presence token. After an update of the app, the former daemon finishes its work. */
  daemons: Map<string, { watchCount: number; unfinished: readonly string[] }>;
  /** Runs while nobody watches. */
  absence?: Handle;
}

/** Requests that have left the queue and wait for their answers. */
function takenOf({ queue, waiting }: QueuedComputer): string[] {
  const queuedIds = new Set(queue.values().map(({ frame }) => frame.requestId));
  return [...waiting.keys()].filter((requestId) => !queuedIds.has(requestId));
}

/** Ends the wait for requests whose daemon is gone. */
function giveUp({ waiting }: QueuedComputer, requestIds: readonly string[]) {
  for (const requestId of requestIds) waiting.get(requestId)?.(null);
}

/** The backend's side of the users' computers. */
export function createRequestQueues(
  { clock, habits }: Pick<CloudParts, 'clock' | 'habits'>,
  credentials: ComputerCredentials,
) {
  const computers = new Map<CloudAccount, Map<string, QueuedComputer>>();

  const newComputer = (machineId: string): QueuedComputer => {
    const queue: QueuedComputer['queue'] = new Map();
    const arrivals = new EventEmitter();
    const send: ComputerLine['send'] = (requestId, frame) => {
      const id = randomUUID();
      queue.set(id, { id, enqueuedAtMs: BigInt(Math.round(clock.now())), frame: { requestId, frame } });
      arrivals.emit('request');
    };
    return { machineId, queue, arrivals, send, waiting: new Map(), daemons: new Map() };
  };
  const computerOf = (identity: { machineId: string; credential: string }) => {
    const account = credentials.accountOf(identity);
    if (!account)
      throw new ConnectError('The computer’s credential is unknown or has expired.', Code.Unauthenticated);
    const own = computers.get(account) ?? new Map<string, QueuedComputer>();
    const computer = own.get(identity.machineId) ?? newComputer(identity.machineId);
    computers.set(account, own.set(identity.machineId, computer));
    return computer;
  };

  const noteWatch = (computer: QueuedComputer, presenceToken: string, signal: AbortSignal) => {
    const { daemons } = computer;
    if (presenceToken !== computer.presenceToken) {
      const former = daemons.get(computer.presenceToken ?? '');
      if (former) former.unfinished = takenOf(computer);
      else giveUp(computer, takenOf(computer));
    }
    computer.presenceToken = presenceToken;
    computer.absence?.dispose();
    const daemon = daemons.get(presenceToken) ?? { watchCount: 0, unfinished: [] };
    daemons.set(presenceToken, daemon);
    daemon.watchCount++;
    onAbort(signal, () => {
      if (--daemon.watchCount > 0) return;
      daemons.delete(presenceToken);
      if (daemons.size > 0) return giveUp(computer, daemon.unfinished);
      computer.absence = clock.schedule(ABSENCE_MS, () => {
        computer.hello = undefined;
        // A request that a Bot was told has failed must not run when the computer returns.
        for (const [id, { frame }] of computer.queue)
          if (computer.waiting.has(frame.requestId)) computer.queue.delete(id);
        giveUp(computer, takenOf(computer));
      });
    });
  };

  const methods = backendMethods('OrvoBotService', UserComputerMethods, {
    issueOrvoBotUserComputerCredential({ machineId }, context) {
      const account = callerOf(context);
      if (isRemoved(account, machineId))
        throw new ConnectError(
          'The computer was removed from the account.',
          Code.PermissionDenied,
          undefined,
          [{ desc: OrvoBotUserComputerRemovedDetailSchema, value: {} }],
        );
      const { credential, expiresAtMs } = credentials.issue(account, machineId);
      const serverAuthoritative = habits.computer?.isServerAuthoritative ?? false;
      return { credential, expiresAtMs: BigInt(Math.round(expiresAtMs)), serverAuthoritative };
    },
    async *watchOrvoBotUserComputerRequests(request, { signal }) {
      const computer = Object.assign(computerOf(request), { hello: request.hello });
      noteWatch(computer, request.presenceToken, signal);
      const pending = () => ({ pendingRequestCount: computer.queue.size });
      // Listens before it speaks: a request may arrive while an event is being written.
      const nextArrival = () =>
        once(computer.arrivals, 'request', {
          signal: AbortSignal.any([signal, AbortSignal.timeout(HEARTBEAT_MS)]),
        }).then(
          () => true,
          () => false,
        );
      let arrival = nextArrival();
      yield { event: { case: 'connected', value: pending() } };
      for (let hasArrived = await arrival; !signal.aborted; hasArrived = await arrival) {
        arrival = nextArrival();
        yield { event: hasArrived ? { case: 'notify', value: {} } : { case: 'heartbeat', value: pending() } };
      }
    },
    pollOrvoBotUserComputerRequests(request) {
      const { queue } = computerOf(request);
      if (request.ackIds.length > 0 && habits.computer?.lostAcknowledgements)
        habits.computer.lostAcknowledgements--;
      else for (const id of request.ackIds) queue.delete(id);
      return { requests: [...queue.values()].slice(0, request.limit) };
    },
    submitOrvoBotUserComputerResponses(request) {
      const { waiting } = computerOf(request);
      const wanted = request.frames.filter(({ requestId }) => waiting.has(requestId));
      const accepted = habits.computer?.acceptsHalfOfBatch
        ? wanted.slice(0, Math.ceil(wanted.length / 2))
        : wanted;
      for (const { requestId, frame } of accepted) waiting.get(requestId)?.(frame);
      // A frame is turned down only when its request is over, so it isn't sent again.
      for (const { requestId } of wanted.slice(accepted.length)) waiting.get(requestId)?.(null);
      return { acceptedCount: accepted.length };
    },
    withdrawOrvoBotUserComputerPresence(request) {
      const computer = computerOf(request);
      const withdrawn = computer.presenceToken === request.presenceToken;
      if (withdrawn) computer.hello = undefined;
      return { withdrawn };
    },
  });

  return {
    methods,
    /** The computers that are present. */
    linesOf: (account: CloudAccount): ComputerLine[] =>
      [...(computers.get(account)?.values() ?? [])].filter(
        ({ hello, machineId }) => hello !== undefined && !isRemoved(account, machineId),
      ),
  };
}
