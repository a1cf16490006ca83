import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';

/** A card, by the entry that holds it. Entry ids repeat once a conversation is cleared; the time tells them apart. */
export interface CardKey {
  agentId: string;
  /** Empty for the default session. */
  sessionId: string;
  entryId: string;
  entryTimestampMs: number | null;
  cardIndex: number;
}

export const cardKeyText = (card: CardKey, within: string | number = ''): string =>
  JSON.stringify([card.agentId, card.sessionId, card.entryId, card.entryTimestampMs, card.cardIndex, within]);

export const cardArgsOf = ({ agentId, entryId, cardIndex, sessionId }: CardKey) => ({
  agentId,
  entryId,
  cardIndex,
  ...(sessionId !== '' && { sessionId }),
});

export type CardLookupStates<State> = ReadonlyMap<string, State>;

/** A state for each card, and the one request that may still change it: the newest since the last reset. */
export function createCardLookup<Key, State>(name: string, idle: State, textOf: (key: Key) => string) {
  const cell = createCell<CardLookupStates<State>>(new Map(), { name });
  const snapshots: CellView<CardLookupStates<State>> = cell;
  const newest = new Map<string, object>();
  let isDisposed = false;

  const stateOf = (states: CardLookupStates<State>, key: Key): State => states.get(textOf(key)) ?? idle;
  const reset = () => {
    newest.clear();
    cell.set(new Map());
  };

  return {
    store: {
      snapshots,
      stateOf,
      reset,
      dispose() {
        isDisposed = true;
        reset();
      },
    },
    stateNow: (key: Key): State => stateOf(cell.get(), key),
    async run(key: Key, steps: { pending: State; ask(): Promise<State>; failed: State }): Promise<void> {
      if (isDisposed) return;
      const [text, request] = [textOf(key), {}];
      const put = (state: State) => {
        if (newest.get(text) === request) cell.update((states) => new Map(states).set(text, state));
      };
      newest.set(text, request);
      put(steps.pending);
      try {
        put(await steps.ask());
      } catch (error) {
        put(steps.failed);
        if (!(error instanceof ClientError)) throw error;
      }
    },
  };
}
