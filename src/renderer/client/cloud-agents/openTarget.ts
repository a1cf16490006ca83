import { createCell, type CellView } from '../../../foundation/resources/cell.ts';
import { isOneOf, isUnknownRecord } from '../../../foundation/validate/records.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { sliceDescriptor } from '../persistence/sliceKeys.ts';
import { createSerialQueue } from '../serialQueue.ts';

const SLICE = 'cloud-agent-open-target';
const TARGETS = ['default', 'web'] as const;
/** `default`: the maker's editor where the system has it, and the web otherwise. */
export type CloudAgentOpenTarget = (typeof TARGETS)[number];

/** Where this computer's users open runs. */
export function createCloudAgentOpenTarget({ registry }: Pick<ModuleDeps, 'registry'>) {
  const handle = registry.register(SLICE);
  const queue = createSerialQueue('client-persistence');
  const cell = createCell<CloudAgentOpenTarget>('default', { name: 'cloudAgentOpenTarget' });
  let isDisposed = false;
  return {
    snapshots: cell as CellView<CloudAgentOpenTarget>,
    setOpenTarget(openTarget: CloudAgentOpenTarget): void {
      if (isDisposed || cell.get() === openTarget) return;
      cell.set(openTarget);
      queue.post(() => handle.write(null, { openTarget }));
    },
    async restore(): Promise<void> {
      await queue.settled();
      const read = await handle.readOrAbsent(null);
      let stored: CloudAgentOpenTarget | null = null;
      if (read.kind === 'envelope' && read.envelope.schemaVersion === sliceDescriptor(SLICE).schemaVersion) {
        const { openTarget } = isUnknownRecord(read.envelope.value) ? read.envelope.value : {};
        if (isOneOf(TARGETS, openTarget)) stored = openTarget;
        read.receipt.classify(stored ? 'ok' : 'corrupt');
        if (!stored) queue.post(() => handle.clear(null));
      }
      if (read.kind === 'corrupt') queue.post(() => handle.clear(null));
      if (!isDisposed) cell.set(stored ?? 'default');
    },
    dispose() {
      isDisposed = true;
    },
  };
}
