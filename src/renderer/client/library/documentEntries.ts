import type { DocumentLocator } from '../../../contracts/host/pages.ts';
import type { PersistedSliceName } from '../../../contracts/host/persistedSlices.ts';
import { hashText } from '../../../foundation/hashText.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { sliceDescriptor } from '../persistence/sliceKeys.ts';
import type { SliceRegistry } from '../persistence/sliceRegistry.ts';
import { createSerialQueue } from '../serialQueue.ts';

export const documentKeyOf = ({ storeId, documentId }: DocumentLocator): string => `${storeId}/${documentId}`;
/** Where an entry lies. With a `window`, each window has one of its own for a document. */
export interface EntryPlace {
  locator: DocumentLocator;
  window?: string | undefined;
}

/** Ids may be longer than a file's name. */
export const entryKeyOf = ({ locator, window }: EntryPlace) =>
  hashText(window === undefined ? documentKeyOf(locator) : `${documentKeyOf(locator)} ${window}`);

export const isDocumentLocator = (value: unknown): value is DocumentLocator =>
  isUnknownRecord(value) && typeof value.storeId === 'string' && typeof value.documentId === 'string';

/** What the page keeps of documents on this computer, an entry for each. */
export interface DocumentEntries<Entry extends EntryPlace> {
  enter(accountSlot: string | null): void;
  readAll(): Promise<Entry[]>;
  read(place: EntryPlace): Promise<Entry | null>;
  write(entry: Entry): void;
  remove(place: EntryPlace): void;
  /** All that was asked for so far has been done, or can't be. */
  settled(): Promise<void>;
}

export function createDocumentEntries<Entry extends EntryPlace>(
  registry: SliceRegistry,
  name: PersistedSliceName,
  parse: (value: unknown) => Entry | null,
): DocumentEntries<Entry> {
  const slice = registry.register(name);
  const queue = createSerialQueue(name);
  let slot: string | null = null;

  const post = (run: (accountSlot: string) => Promise<void>) => {
    const own = slot;
    if (own !== null) queue.post(() => run(own));
  };
  const readKey = async (accountSlot: string, key: string): Promise<Entry | null> => {
    const found = await slice.readSub(accountSlot, key).catch(() => null);
    if (found?.kind !== 'envelope' || found.envelope.schemaVersion !== sliceDescriptor(name).schemaVersion)
      return null;
    const entry = parse(found.envelope.value);
    found.receipt.classify(entry ? 'ok' : 'corrupt');
    return entry;
  };

  return {
    enter(accountSlot) {
      slot = accountSlot;
    },
    async readAll() {
      const own = slot;
      if (own === null) return [];
      await queue.settled();
      const keys = await slice.listSubKeys(own).catch(() => []);
      const entries = await Promise.all(keys.map((key) => readKey(own, key)));
      return slot === own ? entries.filter((entry) => entry !== null) : [];
    },
    async read(place) {
      const own = slot;
      if (own === null) return null;
      await queue.settled();
      const entry = await readKey(own, entryKeyOf(place));
      return slot === own ? entry : null;
    },
    write: (entry) => post((own) => slice.writeSub(own, entryKeyOf(entry), entry)),
    remove: (place) => post((own) => slice.removeSub(own, entryKeyOf(place))),
    settled: queue.settled,
  };
}
