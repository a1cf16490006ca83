import type { UpdateStatus } from '../../contracts/host/updateStatus.ts';
import { shownValue } from '../../foundation/resources/readState.ts';
import { useUpdates } from '../client/preferences/lazyUpdateStores.ts';
import { useStore } from '../platform/stores/useStoreSelector.ts';

/** Nothing until it has been read. */
export const useUpdateStatus = (): UpdateStatus | undefined =>
  shownValue(useStore(useUpdates().updateStatus.snapshots));
