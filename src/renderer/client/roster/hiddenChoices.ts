import type { SourceCallOptions } from '../transport/source.ts';
import { isTransportFailure, reportWriteFailure } from './writeFailures.ts';

export interface HiddenWish {
  isHidden: boolean;
  isTemporal: boolean;
}

/** A choice that its Bot's source has stored, and when by that source's clock. */
export interface LandedChoice {
  choice: boolean;
  stateUpdatedAt: number | null;
}

interface HiddenChoice {
  choice: boolean;
  isTemporal: boolean;
  phase:
    | { kind: 'sending'; done: Promise<void> }
    | { kind: 'landed'; stateUpdatedAt: number | null }
    | { kind: 'unsent' };
}

/** What the user chose to hide or show. One send for each Bot at a time; the latest choice follows it. */
export interface HiddenChoices {
  choiceOf(id: string): boolean | undefined;
  /** Settles as the last send of its series does. A choice that didn't get through rejects, and stays. */
  toggle(id: string, wish: HiddenWish): Promise<void>;
  resendUnsent(isReachable: (id: string) => boolean): void;
  /** The Bots whose choice hasn't landed, and whether one is on its way. */
  pending(): { ids: string[]; isSending: boolean };
  releaseLanded(id: string, hasCaughtUp: (landed: LandedChoice) => boolean): void;
}

export interface HiddenChoicesDeps {
  send(
    id: string,
    wish: HiddenWish,
    options: SourceCallOptions | undefined,
  ): Promise<{ stateUpdatedAt: number | null }>;
  /** After it aborts, nothing more is sent. */
  scope: AbortSignal;
  onChange(): void;
}

export function createHiddenChoices({ send, scope, onChange }: HiddenChoicesDeps): HiddenChoices {
  const choices = new Map<string, HiddenChoice>();

  const land = (entry: HiddenChoice, { choice, stateUpdatedAt }: LandedChoice) => {
    entry.choice = choice;
    entry.phase = { kind: 'landed', stateUpdatedAt };
  };

  const sendLatest = async (
    id: string,
    entry: HiddenChoice,
    storedBefore: LandedChoice | null,
    options?: SourceCallOptions,
  ): Promise<void> => {
    const { choice, isTemporal } = entry;
    let landed: LandedChoice;
    try {
      landed = { choice, ...(await send(id, { isHidden: choice, isTemporal }, options)) };
    } catch (error) {
      if (isTransportFailure(error)) entry.phase = { kind: 'unsent' };
      else if (entry.choice !== choice && !scope.aborted) return sendLatest(id, entry, storedBefore);
      else if (storedBefore) land(entry, storedBefore);
      else choices.delete(id);
      throw error;
    }
    if (entry.choice !== choice && !scope.aborted) return sendLatest(id, entry, landed);
    land(entry, landed);
  };

  const begin = (id: string, entry: HiddenChoice, options?: SourceCallOptions) => {
    const { phase, choice } = choices.get(id) ?? entry;
    const storedBefore = phase.kind === 'landed' ? { choice, stateUpdatedAt: phase.stateUpdatedAt } : null;
    choices.set(id, entry);
    const done = sendLatest(id, entry, storedBefore, options).finally(onChange);
    entry.phase = { kind: 'sending', done };
    return done;
  };

  return {
    choiceOf: (id) => choices.get(id)?.choice,
    toggle(id, { isHidden: choice, isTemporal }) {
      const known = choices.get(id);
      let done: Promise<void>;
      if (known?.phase.kind === 'sending') {
        known.choice = choice;
        done = known.phase.done;
      } else
        done = begin(id, { choice, isTemporal: known?.isTemporal ?? isTemporal, phase: { kind: 'unsent' } });
      onChange();
      return done;
    },
    resendUnsent(isReachable) {
      for (const [id, entry] of choices)
        if (entry.phase.kind === 'unsent' && isReachable(id))
          begin(id, entry, { demand: 'background' }).catch(reportWriteFailure);
    },
    pending() {
      const open = [...choices].filter(([, { phase }]) => phase.kind !== 'landed');
      return {
        ids: open.map(([id]) => id),
        isSending: open.some(([, { phase }]) => phase.kind === 'sending'),
      };
    },
    releaseLanded(id, hasCaughtUp) {
      const entry = choices.get(id);
      if (entry?.phase.kind !== 'landed') return;
      if (hasCaughtUp({ choice: entry.choice, stateUpdatedAt: entry.phase.stateUpdatedAt }))
        choices.delete(id);
    },
  };
}
