import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { CanvasLocator, CanvasShareAccess } from '../../../contracts/host/pages.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { createResource } from '../../../foundation/resources/resource.ts';
import { createTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import type { Client } from '../../client/client.ts';
import { canvasKeyOf } from '../../client/library/canvasShare.ts';
import { failureCodes } from '../../client/transport/failureCodes.ts';
import type { AccessPatch } from './planAccess.ts';

export interface AccessRead {
  kind: 'ready';
  access: CanvasShareAccess;
}

export type AccessUpdate =
  | { kind: 'unavailable' | 'skipped' }
  /** `changed`: somebody else was faster, and nothing was done. */
  | { kind: 'changed' | 'updated'; access: CanvasShareAccess };

type AccessClient = Pick<Client, 'accountScope' | 'clock'> & {
  desktop: Pick<Client['desktop'], 'getCanvasShareAccess' | 'updateCanvasShareAccess'>;
};

export type CanvasShareAccessEntry = ReturnType<typeof createEntry>;

function createEntry({ desktop, clock }: AccessClient, locator: CanvasLocator) {
  const resource = createResource<AccessRead>({
    name: 'canvas-share-access',
    clock,
    unavailableCodes: [failureCodes.unavailable],
    read: (signal) => desktop.getCanvasShareAccess({ locator }, { signal }),
  });
  const updates = createTaskQueue();

  return {
    resource,
    async refresh(): Promise<CanvasShareAccess | undefined> {
      // Otherwise the last failure would show until the next read has ended.
      if (resource.snapshots.get().status === 'failed') resource.reset();
      await resource.refresh();
      const state = resource.snapshots.get();
      return state.status === 'ready' ? state.value.access : undefined;
    },
    /**
     * Each update is planned on the newest access that is known at its turn, and names the state that it was planned
     * on.
     */
    update: (plan: (access: CanvasShareAccess) => AccessPatch | null): Promise<AccessUpdate> =>
      updates.run(async () => {
        const known = shownValue(resource.snapshots.get());
        if (!known) return { kind: 'unavailable' };
        const patch = plan(known.access);
        if (!patch) return { kind: 'skipped' };
        const args: ArgsOf<'updateCanvasShareAccess'> = { locator, ...patch };
        const result = await desktop.updateCanvasShareAccess(args).catch((error: unknown) => {
          void resource.refresh();
          throw error;
        });
        if (result.kind === 'unavailable') void resource.refresh();
        else resource.ingest({ kind: 'ready', access: result.access });
        return result;
      }),
  };
}

/** By account: nobody is shown what another one has read. */
const entries = new WeakMap<AbortSignal, Map<string, CanvasShareAccessEntry>>();

export function canvasShareAccessFor(client: AccessClient, locator: CanvasLocator): CanvasShareAccessEntry {
  const scope = client.accountScope();
  const known = entries.get(scope) ?? new Map<string, CanvasShareAccessEntry>();
  entries.set(scope, known);
  const key = canvasKeyOf(locator);
  const entry = known.get(key) ?? createEntry(client, locator);
  known.set(key, entry);
  return entry;
}
