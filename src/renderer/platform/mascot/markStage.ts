import type { AvatarShape } from '../../../foundation/model/bots/avatarShapes.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import type { MascotEngine } from './engine/engine.ts';

/** What is shown in place of a Bot's own look, for example while the user tries another. */
export interface MarkFacts {
  shape?: AvatarShape;
  ink?: string;
}

export interface MarkCommands {
  holdMarkFacts(id: string, facts: MarkFacts): void;
  releaseMarkFacts(id: string): void;
  holdMarkState(id: string, state: string): void;
  releaseMarkState(id: string): void;
  setMarkEmphasis(id: string, isOn: boolean): void;
  /** False when nobody shows the mark. */
  tryPokeMark(id: string, ...poke: Parameters<MascotEngine['poke']>): boolean;
  setMarkGaze(id: string, ...gaze: Parameters<MascotEngine['gaze']>): void;
}

/** Where each moving mark of a page is drawn once, for all places that show it. */
export interface MarkStage {
  commands: MarkCommands;
  /** The mark is drawn until all of its claims are released. */
  claimMark(id: string): () => void;
  hasMarkSource(id: string): boolean;
  /** Whether the mark is held in a state that isn't the Bot's own. */
  isHeld(id: string): boolean;
  /** Called when `hasMarkSource` or `isHeld` may answer differently. */
  subscribeMarkSource(id: string, listener: () => void): () => void;
}

/** Only asked for the marks in use, so nobody has to list thousands of Bots for each streamed word. */
type StageableIds = Pick<ReadonlySet<string>, 'has'>;

type Setter<State> = (update: (state: State) => State) => void;

export interface MarkStageOwner {
  initialStageableIds: StageableIds;
  setHeldFacts: Setter<ReadonlyMap<string, MarkFacts>>;
  setHeldStates: Setter<ReadonlyMap<string, string>>;
  setEmphasizedIds: Setter<ReadonlySet<string>>;
  setClaimedIds: Setter<ReadonlySet<string>>;
}

/** An update that changes nothing gives the same map back. */
const holding =
  <Value>(id: string, value: Value | undefined) =>
  (held: ReadonlyMap<string, Value>): ReadonlyMap<string, Value> => {
    if (structuralEquals(held.get(id), value)) return held;
    const next = new Map(held);
    if (value === undefined) next.delete(id);
    else next.set(id, value);
    return next;
  };

const including = (id: string, isIn: boolean) => (ids: ReadonlySet<string>) =>
  ids.has(id) === isIn ? ids : ids.symmetricDifference(new Set([id]));

export function createMarkStage(owner: MarkStageOwner) {
  const engines = new Map<string, Pick<MascotEngine, 'poke' | 'gaze'>>();
  const claims = new Map<string, Set<symbol>>();
  const listeners = new Map<string, Set<() => void>>();
  const heldIds = new Set<string>();
  let stageableIds = owner.initialStageableIds;
  const tell = (id: string) => {
    for (const listener of [...(listeners.get(id) ?? [])]) listener();
  };

  const stage: MarkStage = {
    commands: {
      holdMarkFacts: (id, facts) => owner.setHeldFacts(holding(id, facts)),
      releaseMarkFacts: (id) => owner.setHeldFacts(holding<MarkFacts>(id, undefined)),
      holdMarkState(id, state) {
        owner.setHeldStates(holding(id, state));
        heldIds.add(id);
        tell(id);
      },
      releaseMarkState(id) {
        owner.setHeldStates(holding<string>(id, undefined));
        heldIds.delete(id);
        tell(id);
      },
      setMarkEmphasis: (id, isOn) => owner.setEmphasizedIds(including(id, isOn)),
      tryPokeMark(id, ...poke) {
        engines.get(id)?.poke(...poke);
        return engines.has(id);
      },
      setMarkGaze: (id, gaze) => engines.get(id)?.gaze(gaze),
    },
    claimMark(id) {
      const claim = Symbol(id);
      const own = claims.get(id) ?? new Set();
      claims.set(id, own.add(claim));
      if (own.size === 1) owner.setClaimedIds(including(id, true));
      return () => {
        if (!own.delete(claim) || own.size > 0) return;
        claims.delete(id);
        owner.setClaimedIds(including(id, false));
      };
    },
    hasMarkSource: (id) => stageableIds.has(id),
    isHeld: (id) => heldIds.has(id),
    subscribeMarkSource(id, listener) {
      const own = listeners.get(id) ?? new Set();
      listeners.set(id, own.add(listener));
      return () => {
        if (own.delete(listener) && own.size === 0) listeners.delete(id);
      };
    },
  };

  return {
    stage,
    engines,
    acceptStageableIds(ids: StageableIds) {
      const before = stageableIds;
      stageableIds = ids;
      for (const id of [...listeners.keys()]) if (before.has(id) !== ids.has(id)) tell(id);
    },
  };
}
