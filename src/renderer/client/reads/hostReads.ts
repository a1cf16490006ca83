import type { CellView } from '../../../foundation/resources/cell.ts';
import type { ReadState } from '../../../foundation/resources/readState.ts';
import {
  createResource,
  type Resource,
  type ResourceOptions,
} from '../../../foundation/resources/resource.ts';
import { createSeededSetting, type SeededSetting } from '../../../foundation/resources/seededSetting.ts';
import { createReadObserver, type ObserverDeps, type ReadName } from '../telemetry/readObserver.ts';
import type { DesktopClient } from '../transport/desktopClient.ts';
import { failureCodes } from '../transport/failureCodes.ts';

export interface HostReadDeps extends ObserverDeps {
  desktop: DesktopClient;
}

/** A value that the host holds, read on first use. A host that doesn't serve the call makes it `unavailable`. */
export const createHostResource = <T>(
  deps: ObserverDeps,
  { domain, operation, ...options }: ReadName & ResourceOptions<T>,
): Resource<T> =>
  createResource({
    name: operation,
    unavailableCodes: [failureCodes.unavailable],
    readObserver: createReadObserver(deps, { domain, operation }),
    clock: deps.clock,
    ...options,
  });

/** A value that the page knows from its start, and that the host confirms later. */
export const createHostSetting = <T>(
  deps: ObserverDeps,
  { domain, operation, seed, read }: ReadName & { seed: T; read(): Promise<T> },
): SeededSetting<T> =>
  createSeededSetting({
    name: operation,
    seed,
    read,
    readObserver: createReadObserver(deps, { domain, operation }),
  });

/** For news of a change: what nobody has asked for needn't be read again. */
export function refreshIfRead({ snapshots, refresh }: Pick<Resource<unknown>, 'refresh'> & ReadCell): void {
  const state = snapshots.get();
  if (state.status !== 'loading' || 'previous' in state) void refresh();
}

type ReadCell = { snapshots: CellView<ReadState<unknown>> };
