import type { DocumentLocator } from '../../../contracts/host/pages.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { isStringArray, isUnknownRecord } from '../../../foundation/validate/records.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { createWindowHolds } from '../persistence/windowHolds.ts';
import type { RosterMembers } from '../roster/rosterModule.ts';
import type { DocumentCopies } from './documentCopies.ts';
import { createDocumentEntries, documentKeyOf, entryKeyOf, isDocumentLocator } from './documentEntries.ts';
import { createDocumentText, type DocumentText, type UnsavedDocument } from './documentText.ts';
import { createTextsReadByBots } from './textsReadByBots.ts';

/** As it lies in the storage. Entries of earlier versions don't name their window. */
type UnsavedEntry = UnsavedDocument & { window?: string | undefined };

function parseUnsaved(value: unknown): UnsavedEntry | null {
  if (!isUnknownRecord(value) || !isDocumentLocator(value.locator) || !isUnknownRecord(value.base))
    return null;
  const { locator, window, title, source, baseAtMs, sent } = value;
  const { source: baseSource, revision } = value.base;
  if (typeof title !== 'string' || typeof source !== 'string') return null;
  if (typeof baseSource !== 'string' || typeof revision !== 'string') return null;
  return {
    locator,
    ...(typeof window === 'string' && { window }),
    title,
    source,
    base: { source: baseSource, revision },
    baseAtMs: typeof baseAtMs === 'number' ? baseAtMs : 0,
    sent: isStringArray(sent) ? sent : [],
    status: 'failed',
  };
}

/**
 * The texts of all documents that were opened. What the backend doesn't have yet lies on this computer, so neither a
 * closed page nor a restart loses it.
 */
export function createDocumentTexts({
  clock,
  desktop,
  documentCopies,
  registry,
  session,
  runningSince,
}: Pick<ModuleDeps, 'clock' | 'desktop' | 'registry' | 'session'> & {
  documentCopies: Pick<DocumentCopies, 'note'>;
  runningSince: Pick<RosterMembers['runningSince'], 'snapshots'>;
}) {
  const holds = createWindowHolds('unsaved-document');
  const entries = createDocumentEntries(registry, 'unsaved-documents', parseUnsaved);
  /** Two windows may have the same document open, and neither must write over what the other has kept. */
  let window = crypto.randomUUID();
  const unsaved = createCell<readonly UnsavedDocument[]>([], { name: 'unsaved-documents' });
  /** Documents whose pages are open, with how many. */
  const openPages = createCell<ReadonlyMap<string, number>>(new Map(), { name: 'open-documents' });
  const bots = createTextsReadByBots({ clock, runningSince });
  const texts = new Map<string, DocumentText>();
  /** Entries that another window has, by their keys. */
  const awaited = new Set<string>();

  const find = (key: string) => unsaved.get().find(({ locator }) => documentKeyOf(locator) === key);
  const keep = (locator: DocumentLocator, next: UnsavedDocument | null) => {
    const key = documentKeyOf(locator);
    const known = find(key);
    if (!next && !known) return;
    unsaved.update((all) => [...all.filter((entry) => entry !== known), ...(next ? [next] : [])]);
    const place = { locator, window };
    if (next) {
      holds.take(entryKeyOf(place));
      entries.write({ ...next, window });
    } else {
      // Until it is gone, another window would take it for one that was left behind, and save it again.
      entries.remove(place);
      void entries.settled().then(() => {
        if (!find(key)) holds.release(entryKeyOf(place));
      });
    }
  };
  const textOf = (locator: DocumentLocator): DocumentText => {
    const key = documentKeyOf(locator);
    const text =
      texts.get(key) ??
      createDocumentText({
        locator,
        account: session.accountScope(),
        clock,
        desktop,
        bots,
        documentCopies,
        isOpen: () => openPages.get().has(key),
        keep: (next) => keep(locator, next),
      });
    texts.set(key, text);
    return text;
  };

  async function take(listed: UnsavedEntry): Promise<void> {
    const key = entryKeyOf(listed);
    if (listed.window === window) return;
    if (!(await holds.takeIfFree(key))) return takeOnceFree(listed);
    const account = session.accountScope();
    // The window that had it may have saved it since.
    const left = await entries.read(listed);
    // Or that window writes there again, and has asked for the entry before.
    const isWanted = left !== null && (await holds.isWanted(key));
    if (isWanted) takeOnceFree(listed);
    else if (left && !account.aborted) {
      textOf(left.locator).takeUnsaved(left);
      entries.remove(left);
    }
    holds.release(key);
  }
  /** A pop-out that closes still has it for a moment when the focus comes here. */
  function takeOnceFree(listed: UnsavedEntry): void {
    const key = entryKeyOf(listed);
    if (awaited.has(key)) return;
    awaited.add(key);
    const takeAgain = async () => {
      await holds.whenFree(key).finally(() => awaited.delete(key));
      await take(listed);
      await texts.get(documentKeyOf(listed.locator))?.save();
    };
    reportOutcome('document-save', takeAgain());
  }
  /** What an earlier start has left, or a pop-out that was closed. */
  async function adopt(): Promise<void> {
    if (desktop.popoutAgentId !== null) return;
    await Promise.all((await entries.readAll()).map(take));
  }
  const noteWritten = (key: string) => {
    // Any other document is read when somebody opens it.
    if (openPages.get().has(key) || find(key) || bots.mayLack(key)) texts.get(key)?.noteWritten();
  };
  const lookAgain = () =>
    reportOutcome(
      'document-save',
      adopt().then(() => texts.forEach((text) => text.lookAgain())),
    );

  return {
    unsaved,
    openPages,
    textOf,
    /** Until it is closed, the user is told there of what can't be saved. */
    openPage(locator: DocumentLocator): () => void {
      const key = documentKeyOf(locator);
      const count = (by: number) => {
        const next = new Map(openPages.get());
        next.set(key, (next.get(key) ?? 0) + by);
        if (next.get(key) === 0) next.delete(key);
        openPages.set(next);
      };
      count(1);
      return () => count(-1);
    },
    noteWritten: (locator: DocumentLocator) => noteWritten(documentKeyOf(locator)),
    /** Any of them may have been written, without news of it. */
    noteGap: () => [...texts.keys()].forEach(noteWritten),
    async storeLastWrites() {
      for (const text of texts.values()) text.flush();
      await entries.settled();
    },
    async restore(accountSlot: string | null): Promise<void> {
      entries.enter(accountSlot);
      await adopt();
    },
    connect: lookAgain,
    lookAgain,
    noteReconnect: lookAgain,
    reset() {
      for (const text of texts.values()) text.dispose();
      texts.clear();
      entries.enter(null);
      holds.releaseAll();
      // Once the account is back, what it has left here is adopted like another window's.
      window = crypto.randomUUID();
      unsaved.set([]);
      bots.reset();
    },
    dispose: bots.dispose,
  };
}

export type DocumentTexts = ReturnType<typeof createDocumentTexts>;
