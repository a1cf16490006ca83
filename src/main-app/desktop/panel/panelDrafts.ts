import { createTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { nonEmptyText, text } from '../../../foundation/validate/namedValidators.ts';
import {
  type Checked,
  rpcArray,
  rpcLiteral,
  rpcObject,
  rpcOptional,
} from '../../../foundation/validate/rpcValidator.ts';
import type { CrashReporter } from '../../../main-core/crashReporter.ts';
import { createRecordFile } from '../recordFile.ts';

/** Whose draft it is. Two accounts may have the same Bot. */
export interface DraftOwner {
  accountSlot: string;
  agentId: string;
}

const draftFile = rpcObject({ path: nonEmptyText, name: text });
export type DraftFile = Checked<typeof draftFile>;

/**
 * What stands in the panel and wasn't sent, for each account and Bot. It outlives the panel and the app. The panel may
 * send and remove only the staged files that are listed here, and send each of them once.
 */
export interface PanelDrafts {
  load(): Promise<void>;
  readWords(owner: DraftOwner): string;
  keepWords(owner: DraftOwner, words: string): Promise<void>;
  /** Without those that are being sent. */
  readFiles(owner: DraftOwner): DraftFile[];
  keepFile(owner: DraftOwner, file: DraftFile): Promise<void>;
  /** False, and nothing is removed, when the account has no such file, or is sending it. */
  removeFile(accountSlot: string, path: string): Promise<boolean>;
  /** False, and nothing is taken, when one of them can't be sent. */
  takeFiles(accountSlot: string, paths: readonly string[]): boolean;
  /** Nothing was sent after all. */
  giveBack(paths: readonly string[]): void;
  noteSent(owner: DraftOwner, paths: readonly string[]): Promise<void>;
}

const entry = rpcObject({
  accountSlot: nonEmptyText,
  agentId: nonEmptyText,
  words: text,
  files: rpcOptional(rpcArray(draftFile)),
});
const record = rpcObject({ version: rpcLiteral(1), entries: rpcArray(entry) });
type Entry = Checked<typeof entry>;

export function createPanelDrafts(
  path: string,
  crashReports: Pick<CrashReporter, 'captureMessage'>,
): PanelDrafts {
  const file = createRecordFile(path, { name: 'desktop-mount words', record, crashReports });
  const writes = createTaskQueue();
  const beingSent = new Set<string>();
  let entries: readonly Entry[] | null = null;

  const isOf = (owner: DraftOwner) => (one: Entry) =>
    one.accountSlot === owner.accountSlot && one.agentId === owner.agentId;
  const find = (owner: DraftOwner) => entries?.find(isOf(owner));
  const save = async (next: readonly Entry[]) => {
    const kept = next.filter(({ words, files = [] }) => words !== '' || files.length > 0);
    entries = kept;
    await writes.run(() => file.save({ version: 1, entries: [...kept] }));
  };
  const change = (owner: DraftOwner, changed: Pick<Entry, 'words'> | Pick<Entry, 'files'>) => {
    const isOwn = isOf(owner);
    const others = (entries ?? []).filter((one) => !isOwn(one));
    return save([...others, { words: '', ...find(owner), ...owner, ...changed }]);
  };
  const without = (accountSlot: string, paths: readonly string[]) =>
    (entries ?? []).map((one) =>
      one.accountSlot === accountSlot && one.files
        ? { ...one, files: one.files.filter((kept) => !paths.includes(kept.path)) }
        : one,
    );
  const isFree = (accountSlot: string, wanted: string) => {
    const own = (entries ?? []).filter((one) => one.accountSlot === accountSlot);
    return !beingSent.has(wanted) && own.some(({ files }) => files?.some((kept) => kept.path === wanted));
  };

  return {
    async load() {
      const saved = await file.load();
      entries ??= saved?.entries ?? [];
    },
    readWords: (owner) => find(owner)?.words ?? '',
    keepWords: (owner, words) => change(owner, { words }),
    readFiles: (owner) => (find(owner)?.files ?? []).filter((kept) => !beingSent.has(kept.path)),
    keepFile: (owner, added) => change(owner, { files: [...(find(owner)?.files ?? []), added] }),
    async removeFile(accountSlot, removed) {
      if (!isFree(accountSlot, removed)) return false;
      await save(without(accountSlot, [removed]));
      return true;
    },
    takeFiles(accountSlot, paths) {
      if (new Set(paths).size < paths.length || !paths.every((one) => isFree(accountSlot, one))) return false;
      for (const taken of paths) beingSent.add(taken);
      return true;
    },
    giveBack(paths) {
      for (const given of paths) beingSent.delete(given);
    },
    async noteSent(owner, paths) {
      const isOwn = isOf(owner);
      const left = without(owner.accountSlot, paths);
      const saved = save(left.map((one) => (isOwn(one) ? { ...one, words: '' } : one)));
      for (const sent of paths) beingSent.delete(sent);
      await saved;
    },
  };
}
