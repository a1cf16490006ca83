import type { ReactNode } from 'react';
import type { CellView } from '../../../foundation/resources/cell.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import { useStoreRead } from '../../client/reads/useStoreRead.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { text } from './messages.ts';
import { SlotActions } from './SlotFrame.tsx';
import type { SlotCard } from './useSlotCard.ts';

const READ = { name: 'carry-over', copy: text.readFailed };

export interface SlotReadProps<Item> {
  card: SlotCard;
  snapshots: CellView<ReadState<Item>>;
  refresh(): void;
  /** `value` is undefined when the read found nothing. */
  children(value: Item | undefined): ReactNode;
}

/** A read that hangs or fails must not keep the user from going on, so the step can be skipped meanwhile. */
export function SlotRead<Item>({ card, snapshots, refresh, children }: SlotReadProps<Item>) {
  const state = useStore(snapshots);
  const read = useStoreRead(READ, snapshots, refresh);
  const value = shownValue(state);
  if (value !== undefined || state.status === 'empty') return children(value);
  return (
    <>
      {read.row({ value: () => null })}
      <SlotActions card={card} />
    </>
  );
}
