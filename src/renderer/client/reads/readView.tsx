import type { ReactNode } from 'react';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { ReadSlot, type ReadSlotProps } from './ReadSlot.tsx';
import { deriveRead, type ReadSource, settleRead } from './readSource.ts';
import { asStale, mapReadState, withFallback } from './readStates.ts';

/** A read, ready to be shown. */
export interface ReadView<T> {
  /** For this folder: screens show a read, and don't look into it. */
  readonly source: ReadSource<T>;
  panel(props: ReadSlotProps<T>): ReactNode;
  row(props: ReadSlotProps<T>): ReactNode;
  inline(props: ReadSlotProps<T>): ReactNode;
  map<R>(map: (value: T) => R): ReadView<R>;
  /** Shows a value where the read found nothing. */
  emptyAs(value: T): ReadView<T>;
  /** Shows a value where the first read failed. */
  staleAs(value?: T): ReadView<T>;
  staleWhile(isOutOfDate: boolean): ReadView<T>;
}

/** For a screen that decides something by a read that it shows elsewhere. */
export const shownValueOf = <T,>({ source }: ReadView<T>): T | undefined =>
  shownValue(settleRead(source).state);

export function createReadView<T>(source: ReadSource<T>): ReadView<T> {
  const view: ReadView<T> = {
    source,
    panel: (props) => <ReadSlot source={source} size="panel" {...props} />,
    row: (props) => <ReadSlot source={source} size="row" {...props} />,
    inline: (props) => <ReadSlot source={source} size="inline" {...props} />,
    map: (map) => createReadView(deriveRead(source, (state) => mapReadState(state, map))),
    emptyAs: (value) =>
      createReadView(
        deriveRead(source, (state) => (state.status === 'empty' ? { status: 'ready', value } : state)),
      ),
    staleAs: (value) =>
      value === undefined ? view : createReadView(deriveRead(source, (state) => withFallback(state, value))),
    staleWhile: (isOutOfDate) => (isOutOfDate ? createReadView(deriveRead(source, asStale)) : view),
  };
  return view;
}
