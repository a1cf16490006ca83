/** The place of an event in its replica: `sequence` rises by one, `epoch` changes when counting starts anew. */
export interface Stamp {
  replicaKey: string;
  epoch: string;
  sequence: number;
}

export interface ReplicaView<T> {
  /** While `resyncing`, events wait for the next snapshot. */
  status: 'synced' | 'resyncing';
  /** Null until a snapshot with a place in the order has come. */
  epoch: string | null;
  value: T;
  acceptedSequence: number | null;
  /** Rises with each request: whoever reads snapshots starts a new read then. */
  resyncRequests: number;
  currentResyncAttemptId: number | null;
}

export interface ReplicaSnapshot<T> {
  replicaKey: string;
  epoch: string;
  throughSequence: number;
  coverage: { kind: string };
  value: T;
  /** The attempt that was current when the read began. */
  attemptId?: number;
}

/** A value kept in step with its source by numbered events. */
export interface Replica<T, Delta> {
  /** A new record after each change. */
  view(): ReplicaView<T>;
  ingestSnapshot(snapshot: ReplicaSnapshot<T>): void;
  /** The next event is applied, an early one waits; a gap or a new epoch asks for a resync. */
  ingestEvent(event: { ordered: Stamp; event: Delta }): void;
  /** Whether events are missing between the last one heard and this one. */
  hasGapBefore(stamp: Stamp): boolean;
  /** Events may have been missed: a snapshot has to come. */
  reconnect(): void;
}

export interface ReplicaOptions<T, Delta> {
  replicaKey: string;
  expectedCoverageKind: string;
  /** What holds until the first snapshot, or a value without a place in the order. */
  initialValue: T;
  bufferLimit: number;
  applyEvent(value: T, delta: Delta): T;
}

/** The latest events without a gap between them, up to the one before `next`. */
interface WaitingEvents<Delta> {
  epoch: string;
  next: number;
  deltas: Delta[];
}

export function createReplica<T, Delta>(options: ReplicaOptions<T, Delta>): Replica<T, Delta> {
  const { replicaKey, expectedCoverageKind, bufferLimit, applyEvent } = options;
  let waiting: WaitingEvents<Delta> | null = null;
  let view: ReplicaView<T> = {
    status: 'synced',
    epoch: null,
    value: options.initialValue,
    acceptedSequence: null,
    resyncRequests: 0,
    currentResyncAttemptId: null,
  };

  const requestResync = () => {
    const resyncRequests = view.resyncRequests + 1;
    view = { ...view, status: 'resyncing', resyncRequests, currentResyncAttemptId: resyncRequests };
  };

  const keepWaiting = ({ epoch, sequence }: Stamp, event: Delta) => {
    if (waiting?.epoch === epoch && sequence < waiting.next) return;
    if (waiting?.epoch !== epoch || sequence > waiting.next) waiting = { epoch, next: sequence, deltas: [] };
    waiting.deltas.push(event);
    waiting.next++;
    if (waiting.deltas.length > bufferLimit) waiting.deltas.shift();
  };

  const isOutdated = ({ epoch, throughSequence, attemptId }: ReplicaSnapshot<T>) =>
    epoch === view.epoch
      ? throughSequence < (view.acceptedSequence ?? 0)
      : attemptId !== undefined && attemptId !== view.currentResyncAttemptId;

  return {
    view: () => view,
    ingestSnapshot(snapshot) {
      if (snapshot.replicaKey !== replicaKey || snapshot.coverage.kind !== expectedCoverageKind) return;
      if (isOutdated(snapshot)) return;
      const { epoch, throughSequence } = snapshot;
      const later = waiting;
      waiting = null;

      const covered = later ? throughSequence + 1 - (later.next - later.deltas.length) : 0;
      const follows = !later || (later.epoch === epoch && covered >= 0);
      const missed = later && follows ? later.deltas.slice(covered) : [];
      view = {
        ...view,
        status: 'synced',
        epoch,
        value: missed.reduce((value, event) => applyEvent(value, event), snapshot.value),
        acceptedSequence: throughSequence + missed.length,
        currentResyncAttemptId: null,
      };
      // The next snapshot will be younger than the events that don't follow this one, so they can go.
      if (!follows) requestResync();
    },
    ingestEvent({ ordered, event }) {
      if (ordered.replicaKey !== replicaKey) return;
      const { status, epoch, acceptedSequence, value } = view;
      if (ordered.epoch === epoch && acceptedSequence !== null) {
        if (ordered.sequence <= acceptedSequence) return;
        if (status === 'synced' && ordered.sequence === acceptedSequence + 1) {
          view = { ...view, value: applyEvent(value, event), acceptedSequence: ordered.sequence };
          return;
        }
      }
      keepWaiting(ordered, event);
      if (status === 'synced') requestResync();
    },
    hasGapBefore({ epoch, sequence }) {
      const lastHeard = waiting ?? { epoch: view.epoch, next: (view.acceptedSequence ?? 0) + 1 };
      if (lastHeard.epoch === null) return false;
      return epoch !== lastHeard.epoch || sequence > lastHeard.next;
    },
    reconnect: requestResync,
  };
}
