import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';

const nothing: CellView<null> = createCell(null);

export const useOptionalStore = <Value>(store: CellView<Value | null> | undefined): Value | null =>
  useStore<Value | null>(store ?? nothing);
