import { createTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { nonEmptyText, text } from '../../../foundation/validate/namedValidators.ts';
import { type Checked, rpcArray, rpcLiteral, rpcObject } from '../../../foundation/validate/rpcValidator.ts';
import type { CrashReporter } from '../../../main-core/crashReporter.ts';
import { createRecordFile } from '../recordFile.ts';

/** What stands in the panel's field and wasn't sent, for each account and Bot. It outlives the panel and the app. */
export interface PanelWords {
  load(): Promise<void>;
  read(accountSlot: string, agentId: string): string;
  keep(accountSlot: string, agentId: string, words: string): Promise<void>;
}

const entry = rpcObject({ accountSlot: nonEmptyText, agentId: nonEmptyText, words: text });
const record = rpcObject({ version: rpcLiteral(1), entries: rpcArray(entry) });

export function createPanelWords(
  path: string,
  crashReports: Pick<CrashReporter, 'captureMessage'>,
): PanelWords {
  const file = createRecordFile(path, { name: 'desktop-mount words', record, crashReports });
  const writes = createTaskQueue();
  let entries: readonly Checked<typeof entry>[] | null = null;
  const withWords = (accountSlot: string, agentId: string, words: string) => {
    const others = (entries ?? []).filter(
      (other) => other.accountSlot !== accountSlot || other.agentId !== agentId,
    );
    return words === '' ? others : [...others, { accountSlot, agentId, words }];
  };
  return {
    async load() {
      const saved = await file.load();
      entries ??= saved?.entries ?? [];
    },
    read: (accountSlot, agentId) =>
      entries?.find((one) => one.accountSlot === accountSlot && one.agentId === agentId)?.words ?? '',
    async keep(accountSlot, agentId, words) {
      const next = withWords(accountSlot, agentId, words);
      entries = next;
      await writes.run(() => file.save({ version: 1, entries: [...next] }));
    },
  };
}
