import {
  DOCUMENT_EDIT_REFUSED,
  DOCUMENT_INVALID,
  DOCUMENT_NOT_FOUND,
  type DocumentSaved,
} from '../../../contracts/host/library.ts';
import type { DocumentLocator } from '../../../contracts/host/pages.ts';
import { titleOfDocument } from '../../../foundation/model/documents/documentTitle.ts';
import { mergeDocuments } from '../../../foundation/model/documents/mergeDocuments.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { createKeyedTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import type { ModuleDeps } from '../clientModule.ts';
import type { RosterMembers } from '../roster/rosterModule.ts';
import { createWindowHolds } from '../persistence/windowHolds.ts';
import { createDocumentEntries, documentKeyOf, entryKeyOf, isDocumentLocator } from './documentEntries.ts';
import { createTextsBotsRead } from './textsBotsRead.ts';

/** A text as the backend has it. */
export interface DocumentVersion {
  source: string;
  revision: string;
}

export type DocumentSaveOutcome =
  | {
      kind: 'saved';
      title: string;
      /** What is stored now. It differs from what was given when somebody else had written too. */
      version: DocumentVersion;
      /** Whether both had written in the same place, where both versions now stand. */
      hasDoubled: boolean;
    }
  /** A newer text of the same page was waiting already, and holds all of this one. */
  | { kind: 'overtaken' }
  | { kind: 'failed'; error: unknown };

/** Why a text isn't taken, however often it is sent. */
export type SaveRefusal = { kind: 'deleted' | 'notYours' } | { kind: 'invalid'; reason: string };

/** What the user has written and the backend doesn't have yet. */
export interface UnsavedDocument {
  locator: DocumentLocator;
  /** Whose entry in the storage it is. Entries of earlier versions name none. */
  window?: string | undefined;
  title: string;
  source: string;
  /** What the user changed. Without a revision, it stands there together with what others have written. */
  base: DocumentVersion;
  /** `saving` until an attempt has failed. */
  status: 'saving' | 'failed' | 'refused';
  /** Why a text is `refused`. */
  refusal?: SaveRefusal;
}

/** One page's way to store its document. */
export interface DocumentWriter {
  /** The page now shows this version, with what the user has changed in it; or, when it `isAnew`, as it is. */
  noteShown(version: DocumentVersion, isAnew?: boolean): void;
  /** The page shows what waits to be saved, and goes on with that. */
  goOn(): void;
  /** One save follows the other. Never rejects. */
  save(source: string): Promise<DocumentSaveOutcome>;
  /** From now on, the user is told elsewhere of what couldn't be saved. */
  close(): void;
}

interface KnownVersion {
  version: DocumentVersion;
  step: number;
}

/** What somebody writes into a document, also when its page is closed and opened again before all is saved. */
interface WrittenText {
  saves: number;
  /** What was given last, of all that has been saved. */
  saved: KnownVersion | null;
  /** Two pages that are open at once each have a text of their own. */
  isOpen: boolean;
}

/** Somebody who writes without a pause must not keep a save from ending. */
const MOST_ATTEMPTS = 5;
const MOST_UNCLEAR = 30;
/** The host takes no empty revision, and answers with the stored text to one that it doesn't know. */
const UNKNOWN = 'unknown';

function parseUnsaved(value: unknown): UnsavedDocument | null {
  if (!isUnknownRecord(value) || !isDocumentLocator(value.locator) || !isUnknownRecord(value.base))
    return null;
  const { locator, window, title, source } = value;
  const { source: baseSource, revision } = value.base;
  if (typeof title !== 'string' || typeof source !== 'string') return null;
  if (typeof baseSource !== 'string' || typeof revision !== 'string') return null;
  return {
    locator,
    ...(typeof window === 'string' && { window }),
    title,
    source,
    base: { source: baseSource, revision },
    status: 'failed',
  };
}

/** Null when another try may succeed. */
export function refusalOf(error: unknown): SaveRefusal | null {
  if (!(error instanceof ClientError)) return null;
  switch (error.failure.code) {
    case DOCUMENT_NOT_FOUND:
      return { kind: 'deleted' };
    case DOCUMENT_EDIT_REFUSED:
      return { kind: 'notYours' };
    case DOCUMENT_INVALID:
      return { kind: 'invalid', reason: error.message };
    default:
      return null;
  }
}

const isSameText = (a: string, b: string) => a.trimEnd() === b.trimEnd();

/**
 * Stores what the user writes into documents. Each text lies on this computer until the backend has it, so neither a
 * closed page nor a restart loses it. A version that somebody else has written meanwhile is never replaced: both
 * changes are put together.
 */
export function createDocumentSaves({
  clock,
  desktop,
  registry,
  session,
  runningSince,
}: Pick<ModuleDeps, 'clock' | 'desktop' | 'registry' | 'session'> & {
  runningSince: Pick<RosterMembers['runningSince'], 'snapshots'>;
}) {
  const holds = createWindowHolds('unsaved-document');
  const entries = createDocumentEntries(registry, 'unsaved-documents', parseUnsaved);
  /** Two windows may have the same document open, and neither must write over what the other has kept. */
  const window = crypto.randomUUID();
  const queue = createKeyedTaskQueue();
  const unsaved = createCell<readonly UnsavedDocument[]>([], { name: 'unsaved-documents' });
  /** Documents whose pages are open, with how many. */
  const openPages = createCell<ReadonlyMap<string, number>>(new Map(), { name: 'open-documents' });
  /** Texts of which nobody knows whether they arrived, since the answer was lost. */
  const unclear = new Map<string, { given: string; sent: string }[]>();
  /** The texts that were saved last, or wait to be. */
  const written = new Map<string, WrittenText>();
  let steps = 0;

  const find = (locator: DocumentLocator) => {
    const key = documentKeyOf(locator);
    return unsaved.get().find((entry) => documentKeyOf(entry.locator) === key);
  };
  const replace = (locator: DocumentLocator, next: UnsavedDocument | null) => {
    const key = documentKeyOf(locator);
    const others = unsaved.get().filter((entry) => documentKeyOf(entry.locator) !== key);
    unsaved.set(next ? [...others, next] : others);
    const place = { locator, window };
    if (next) {
      holds.take(entryKeyOf(place));
      entries.write({ ...next, window });
    } else {
      // Until it is gone, another window would take it for one that was left behind, and save it again.
      entries.remove(place);
      void entries.settled().then(() => {
        if (!find(locator)) holds.release(entryKeyOf(place));
      });
    }
  };
  /** A text of the user's that stands there, though the answer to its save was lost. */
  const findArrived = (locator: DocumentLocator, stored: string) =>
    unclear.get(documentKeyOf(locator))?.findLast(({ sent }) => isSameText(sent, stored));

  const bots = createTextsBotsRead({ clock, runningSince });
  /** What a text that builds on `known` and somebody else's have in common. */
  const baseWith = (locator: DocumentLocator, known: string, theirs: string) =>
    bots.baseWith(documentKeyOf(locator), known, theirs);

  /** `from` is what the given text was made of. Under `key` stands what may have arrived. */
  async function store(
    locator: DocumentLocator,
    given: string,
    from: DocumentVersion,
    key = documentKeyOf(locator),
  ) {
    const lost = unclear.get(key) ?? [];
    let [known, base, stored] = [from.source, from.source, from];
    for (let attempt = 0; attempt < MOST_ATTEMPTS; attempt++) {
      const { source, hasDoubled } = mergeDocuments({ base, mine: given, theirs: stored.source });
      const others = lost.filter(({ sent }) => sent !== source);
      const all = [...others, { given, sent: source }];
      // The first one is the likeliest to have arrived: the line has failed since.
      unclear.set(key, all.length > MOST_UNCLEAR ? all.toSpliced(1, 1) : all);
      let answer: DocumentSaved;
      try {
        answer = await desktop.saveDocument({ locator, source, revision: stored.revision || UNKNOWN });
        bots.noteLine(true);
      } catch (error) {
        if (!refusalOf(error)) bots.noteLine(false);
        throw error;
      }
      unclear.delete(key);
      if (answer.kind === 'saved') {
        bots.note(documentKeyOf(locator), source);
        return { title: answer.title, version: { source, revision: answer.revision }, hasDoubled };
      }
      stored = answer.current;
      // An earlier attempt had arrived after all: what stands there is the user's own.
      const arrived = lost.findLast(({ sent }) => isSameText(sent, stored.source))?.given;
      known = arrived ?? known;
      base = arrived ?? baseWith(locator, known, stored.source);
      bots.note(documentKeyOf(locator), stored.source);
    }
    throw new Error('Others kept changing the document.');
  }

  function openWriter(locator: DocumentLocator): DocumentWriter {
    const key = documentKeyOf(locator);
    /** A page may close when its account has left already. */
    const account = session.accountScope();
    const newText = (): WrittenText => ({ saves: 0, saved: null, isOpen: true });
    let text = newText();
    let shown: KnownVersion | null = null;
    const count = (by: number) => {
      const next = new Map(openPages.get());
      next.set(key, (next.get(key) ?? 0) + by);
      if (next.get(key) === 0) next.delete(key);
      openPages.set(next);
    };
    count(1);
    let isOpen = true;

    return {
      noteShown(version, isAnew = false) {
        if (isAnew) {
          text.isOpen = false;
          text = newText();
        }
        // What waits to be saved may build on a text from long before, or on one that never stood there. It still
        // tells most where little else is known of what Bots have read, such as after a restart.
        const isLeft = isAnew && find(locator) !== undefined;
        if (!isLeft || bots.mayBeRead(key).length <= 1) bots.note(key, version.source, true);
        shown = { version, step: ++steps };
      },
      goOn() {
        const left = written.get(key);
        if (!left || left.isOpen) return;
        text = left;
        text.isOpen = true;
      },
      async save(source) {
        if (account.aborted) return { kind: 'failed', error: account.reason };
        const from = shown;
        if (!from) return { kind: 'failed', error: new Error('The document hasn’t been read yet.') };
        const own = text;
        // A save that has ended since then was of an earlier state of this very text.
        const baseOf = () => (own.saved && own.saved.step > from.step ? own.saved : from).version;
        const title = titleOfDocument(source) ?? '';
        const entry: UnsavedDocument = { locator, title, source, base: baseOf(), status: 'saving' };
        replace(locator, entry);
        const isNewest = () => find(locator)?.source === source;
        written.set(key, own);
        const turn = ++own.saves;
        return queue.run(key, async (): Promise<DocumentSaveOutcome> => {
          // On a slow line, the newest would otherwise wait for all that was typed before it.
          if (turn !== own.saves) return { kind: 'overtaken' };
          try {
            account.throwIfAborted();
            const stored = await store(locator, source, baseOf());
            account.throwIfAborted();
            const isOwn = stored.version.source === source;
            const version = isOwn ? stored.version : { source, revision: '' };
            own.saved = { version, step: ++steps };
            const newer = find(locator);
            if (isNewest()) replace(locator, null);
            else if (newer) replace(locator, { ...newer, base: version });
            return { kind: 'saved', ...stored };
          } catch (error) {
            const refusal = refusalOf(error);
            if (!account.aborted && isNewest())
              replace(locator, {
                ...entry,
                base: baseOf(),
                ...(refusal ? { status: 'refused', refusal } : { status: 'failed' }),
              });
            return { kind: 'failed', error };
          }
        });
      },
      close() {
        if (!isOpen) return;
        count(-1);
        isOpen = false;
        text.isOpen = false;
      },
    };
  }

  async function retry(locator: DocumentLocator): Promise<DocumentSaveOutcome | null> {
    const entry = find(locator);
    if (!entry) return null;
    const writer = openWriter(locator);
    writer.noteShown(entry.base, true);
    const saved = writer.save(entry.source);
    // Whoever opens the document meanwhile goes on from here.
    writer.close();
    return saved;
  }

  /** An open page looks after its document itself. */
  const retryClosed = () => {
    for (const { locator, status } of unsaved.get())
      if (status === 'failed' && !openPages.get().has(documentKeyOf(locator)))
        reportOutcome('document-save', retry(locator));
  };

  /** The page that is open here, or what waits here already, is of another state of the document. */
  async function saveBeside(left: UnsavedDocument): Promise<void> {
    const account = session.accountScope();
    const key = entryKeyOf(left);
    try {
      await store(left.locator, left.source, left.base, key);
      if (!account.aborted) entries.remove(left);
    } catch {
      // It stays where it is until somebody looks again.
    } finally {
      holds.release(key);
    }
  }

  /** Once its page is closed, nobody else puts back what was typed there while a Bot worked. */
  async function noteWritten(locator: DocumentLocator): Promise<void> {
    const key = documentKeyOf(locator);
    const isLeft = () => !openPages.get().has(key) && bots.mayBeRead(key).length > 1;
    if (!isLeft()) return;
    const account = session.accountScope();
    await queue.run(key, async () => {
      const { source } = await desktop.getDocument({ locator });
      if (account.aborted || !isLeft()) return;
      const typed = bots.mayBeRead(key).at(-1)!;
      const base = baseWith(locator, typed, source);
      if (base !== typed) await store(locator, typed, { source: base, revision: '' });
    });
  }

  /** What an earlier start has left, or a pop-out that was closed. */
  async function adopt(): Promise<void> {
    if (desktop.popoutAgentId !== null) return;
    const take = async (listed: UnsavedDocument) => {
      const key = entryKeyOf(listed);
      if (listed.window === window || !(await holds.takeIfFree(key))) return;
      // The window that had it may have saved it since, or the account has left.
      const left = await entries.read(listed);
      if (!left) return holds.release(key);
      const { locator } = left;
      if (find(locator) || openPages.get().has(documentKeyOf(locator))) return void saveBeside(left);
      replace(locator, left);
      entries.remove(left);
      holds.release(key);
    };
    await Promise.all((await entries.readAll()).map(take));
  }
  const lookAgain = () => reportOutcome('document-save', adopt().then(retryClosed));

  return {
    unsaved,
    openPages,
    find,
    findArrived,
    baseWith,
    openWriter,
    noteWritten: (locator: DocumentLocator) => reportOutcome('document-save', noteWritten(locator)),
    retry,
    /** The user has the text elsewhere, or doesn't want it. */
    forget: (locator: DocumentLocator) => replace(locator, null),
    /** No save of the document is on its way. */
    isSettled: (locator: DocumentLocator) => !queue.isBusy(documentKeyOf(locator)),
    async restore(accountSlot: string | null): Promise<void> {
      entries.enter(accountSlot);
      await adopt();
    },
    connect: retryClosed,
    lookAgain,
    noteReconnect: lookAgain,
    reset() {
      entries.enter(null);
      holds.releaseAll();
      unsaved.set([]);
      unclear.clear();
      written.clear();
      bots.reset();
    },
    dispose: bots.dispose,
  };
}

export type DocumentSaves = ReturnType<typeof createDocumentSaves>;
