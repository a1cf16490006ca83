import { isStringArray, isUnknownRecord } from '../../../foundation/validate/records.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import { sliceDescriptor } from '../persistence/sliceKeys.ts';
import type { SliceRegistry } from '../persistence/sliceRegistry.ts';
import { createSerialQueue } from '../serialQueue.ts';

const SLICE = 'claimed-line-numbers';
const MOST_KEPT = 16;

/** The phone lines that were greeted on this computer, whoever was signed in. */
export function createClaimedLineNumbers(registry: SliceRegistry) {
  const slice = registry.register(SLICE);
  const writes = createSerialQueue(SLICE);
  let loading: Promise<Set<string>> | undefined;

  async function read(): Promise<Set<string>> {
    const found = await slice.read(null);
    if (found.kind === 'absent' || found.kind === 'corrupt') return new Set();
    const { schemaVersion, value } = found.envelope;
    if (schemaVersion !== sliceDescriptor(SLICE).schemaVersion) return new Set();
    const numbers = isUnknownRecord(value) && isStringArray(value.lineNumbers) ? value.lineNumbers : null;
    found.receipt.classify(numbers ? 'ok' : 'corrupt');
    return new Set(numbers);
  }
  const load = () =>
    (loading ??= read().catch((error: unknown) => {
      loading = undefined;
      throw error;
    }));

  function keepAsNewest(numbers: Set<string>, lineNumber: string) {
    numbers.delete(lineNumber);
    const lineNumbers = [...numbers.add(lineNumber)].slice(-MOST_KEPT);
    writes.post(() => slice.write(null, { lineNumbers }));
  }

  return {
    /** True for the first to ask. */
    async claim(lineNumber: string): Promise<boolean> {
      const numbers = await load();
      if (numbers.has(lineNumber)) return false;
      keepAsNewest(numbers, lineNumber);
      return true;
    },
    note: (lineNumber: string) =>
      reportOutcome(
        SLICE,
        load().then((numbers) => keepAsNewest(numbers, lineNumber)),
      ),
  };
}
