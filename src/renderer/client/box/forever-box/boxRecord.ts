import type {
  BoxHandoff,
  ForeverBoxStatus,
  HandBackTrigger,
  HandoffResolution,
} from '../../../../contracts/coordinator/foreverBox.ts';

export type HandBackState =
  | { kind: 'idle' }
  | { kind: 'pending'; handoff: BoxHandoff | null; trigger: HandBackTrigger }
  /** `suppress`: the box still showed the handoff when the hand-back ended. */
  | { kind: 'ended'; handoff: BoxHandoff | null; resolution: HandoffResolution; suppress: boolean }
  | { kind: 'failed'; handoff: BoxHandoff | null };

export type HandBackAttempt = { kind: 'idle' | 'failed' } | { kind: 'pending'; trigger: HandBackTrigger };

export interface PersonWake {
  startSeq: number;
  outcome: 'pending' | 'woke' | 'failed';
  isRunningSinceStart: boolean;
}

export interface Flight {
  done: Promise<void>;
  /** The fact sequence at its start. */
  seq: number;
  isPerson: boolean;
}

export interface ForeverBoxRecord {
  readonly boxId: string;
  status: ForeverBoxStatus | null;
  handoff: BoxHandoff | null;
  settledReadState: 'known' | 'error' | null;
  /** Facts with a lower number are out of date. */
  appliedFactSeq: number;
  pendingRead: Flight | null;
  pendingEnsure: Flight | null;
  personWake: PersonWake | null;
  watchers: number;
  handBack: HandBackState;
  pendingHandBack: Promise<void> | null;
  published: ForeverBoxSnapshot;
}

export interface ForeverBoxSnapshot {
  status: ForeverBoxStatus | null;
  handoff: BoxHandoff | null;
  readState: 'loading' | 'known' | 'error';
  isEnsureStarting: boolean;
  personWakeOutcome: PersonWake['outcome'] | null;
  handBackAttempt: HandBackAttempt;
  /** The outcome of the hand-back that this window finished. */
  localHandoffResolution: { requestId: string; resolution: HandoffResolution } | null;
}

export const UNREAD_BOX: ForeverBoxSnapshot = {
  status: null,
  handoff: null,
  readState: 'loading',
  isEnsureStarting: false,
  personWakeOutcome: null,
  handBackAttempt: { kind: 'idle' },
  localHandoffResolution: null,
};

/** All of a record that belongs to the account. */
export const NO_FACTS = {
  status: null,
  handoff: null,
  settledReadState: null,
  pendingRead: null,
  pendingEnsure: null,
  personWake: null,
  handBack: { kind: 'idle' },
  pendingHandBack: null,
} as const satisfies Partial<ForeverBoxRecord>;

export const isSameHandoff = (a: BoxHandoff | null, b: BoxHandoff | null): boolean =>
  a?.requestId === b?.requestId;

export function snapshotOf(record: ForeverBoxRecord): ForeverBoxSnapshot {
  const { status, handoff, handBack } = record;
  const concernsShown = handBack.kind !== 'idle' && isSameHandoff(handBack.handoff, handoff);
  const snapshot: ForeverBoxSnapshot = {
    ...UNREAD_BOX,
    status,
    handoff,
    readState: record.settledReadState ?? (status ? 'known' : 'loading'),
    isEnsureStarting: record.pendingEnsure !== null,
    personWakeOutcome: record.personWake?.outcome ?? null,
  };
  if (handBack.kind === 'ended') {
    const { resolution, suppress } = handBack;
    return {
      ...snapshot,
      handoff: suppress && concernsShown ? null : handoff,
      localHandoffResolution: handBack.handoff && { requestId: handBack.handoff.requestId, resolution },
    };
  }
  if (!concernsShown) return snapshot;
  const handBackAttempt: HandBackAttempt =
    handBack.kind === 'pending' ? { kind: 'pending', trigger: handBack.trigger } : { kind: 'failed' };
  return { ...snapshot, handBackAttempt };
}
