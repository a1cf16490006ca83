import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import type { ReadState } from '../../../foundation/resources/readState.ts';

export interface ReadDefinition {
  /** Unique: placeholders and groups know the read by it. */
  name: string;
  /** Says that it failed. */
  copy: MessageId;
}

/** For developers: shows a read in a state that is hard to bring about. */
export type ForcedRead = 'loading' | 'empty' | 'unavailable' | 'failed';

export interface SettledRead<T> {
  definition: ReadDefinition;
  state: ReadState<T>;
}

/** A read as views know it: how it stands, and how to try again. */
export interface ReadSource<T> {
  settle(): SettledRead<T>;
  retry(): void;
  force: ForcedRead | null;
  isBoxParked: boolean;
}

const forcedFailure = {
  code: 'client/forced',
  boundary: 'client',
  retry: { owner: 'client', command: 'forced' },
} as const;

export function forcedState(force: ForcedRead): ReadState<never> {
  switch (force) {
    case 'failed':
      return { status: 'failed', failure: forcedFailure };
    case 'unavailable':
      return { status: 'unavailable', reason: forcedFailure.code };
    default:
      return { status: force };
  }
}

export function settleRead<T>({ settle, force }: ReadSource<T>): SettledRead<T> {
  const settled = settle();
  return force ? { ...settled, state: forcedState(force) } : settled;
}

/** The same read with a state derived from its own. A forced state is applied before that, and not again after. */
export const deriveRead = <T, R>(
  source: ReadSource<T>,
  derive: (state: ReadState<T>) => ReadState<R>,
): ReadSource<R> => ({
  ...source,
  settle() {
    const { definition, state } = settleRead(source);
    return { definition, state: derive(state) };
  },
  force: null,
});
