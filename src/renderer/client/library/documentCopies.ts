import type { DocumentSnapshot } from '../../../contracts/host/library.ts';
import type { DocumentLocator } from '../../../contracts/host/pages.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { createListeners } from '../../../foundation/ports/listeners.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { createDocumentEntries, isDocumentLocator } from './documentEntries.ts';

/** A document as it was last read, for when the backend can't be reached. */
export interface DocumentCopy extends Pick<DocumentSnapshot, 'locator' | 'title' | 'source' | 'revision'> {
  readAtMs: number;
}

const MOST_COPIES = 50;
const MOST_CHARACTERS = 2_000_000;

function parseCopy(value: unknown): DocumentCopy | null {
  if (!isUnknownRecord(value) || !isDocumentLocator(value.locator)) return null;
  const { locator, title, source, revision, readAtMs } = value;
  return typeof title === 'string' &&
    typeof source === 'string' &&
    typeof revision === 'string' &&
    typeof readAtMs === 'number'
    ? { locator, title, source, revision, readAtMs }
    : null;
}

export function createDocumentCopies({ registry }: Pick<ModuleDeps, 'registry'>) {
  const entries = createDocumentEntries(registry, 'documents', parseCopy);
  const reconnects = createListeners();
  /** Whether this page has already looked for surplus copies. */
  let hasTidied = false;

  async function tidy(): Promise<void> {
    const copies = (await entries.readAll()).sort((a, b) => b.readAtMs - a.readAtMs);
    for (const copy of copies.slice(MOST_COPIES)) entries.remove(copy);
  }

  return {
    find: (locator: DocumentLocator) => entries.read({ locator }),
    forget: (locator: DocumentLocator) => entries.remove({ locator }),
    /** Tells whoever shows a copy that the document itself may be in reach again. */
    subscribeReconnects: reconnects.add,
    noteReconnect: reconnects.tell,
    noteWindowFocus: reconnects.tell,
    note({ locator, title, source, revision, readAtMs }: DocumentCopy): void {
      if (source.length > MOST_CHARACTERS) return;
      entries.write({ locator, title, source, revision, readAtMs });
      if (hasTidied) return;
      hasTidied = true;
      void tidy();
    },
    async restore(accountSlot: string | null): Promise<void> {
      entries.enter(accountSlot);
      hasTidied = false;
    },
    reset: () => entries.enter(null),
  };
}

export type DocumentCopies = ReturnType<typeof createDocumentCopies>;
