import {
  DOCUMENT_EDIT_REFUSED,
  DOCUMENT_INVALID,
  DOCUMENT_NOT_FOUND,
  type DocumentSnapshot,
} from '../../../contracts/host/library.ts';
import type { DocumentLocator } from '../../../contracts/host/pages.ts';
import type { Handle } from '../../../foundation/clock.ts';
import { retitleDocument, titleOfDocument } from '../../../foundation/model/documents/documentTitle.ts';
import { findArrived } from '../../../foundation/model/documents/findReadText.ts';
import { mergeDocuments } from '../../../foundation/model/documents/mergeDocuments.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { createRetryPolicy, type RetryWait } from '../../../foundation/timing/retry.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import type { ModuleDeps } from '../clientModule.ts';
import type { DocumentCopies, DocumentCopy } from './documentCopies.ts';
import { documentKeyOf } from './documentEntries.ts';
import type { TextsReadByBots } from './textsReadByBots.ts';

/** A text as the backend has it. */
export interface DocumentVersion {
  source: string;
  revision: string;
}

/** Why a text isn't taken, however often it is sent. */
export type SaveRefusal = { kind: 'deleted' | 'notYours' } | { kind: 'invalid'; reason: string };

/** What the user has written and the backend doesn't have yet. */
export interface UnsavedDocument {
  locator: DocumentLocator;
  title: string;
  source: string;
  /** The stored version that it was made of. */
  base: DocumentVersion;
  /** When that was the newest. 0 where nobody knows. */
  baseAtMs: number;
  /** Earlier states of it that were sent, and may have arrived. */
  sent: readonly string[];
  status: 'saving' | 'failed' | 'refused';
  /** Why a text is `refused`. */
  refusal?: SaveRefusal | undefined;
}

/** What somebody else has done to the text. `merged`: the user had written too. `doubled`: in the same place. */
export type DocumentNews = { kind: 'changed' | 'merged' | 'doubled' } | SaveRefusal;

export interface DocumentTextState {
  /** Null for a text without a heading. */
  title: string | null;
  save: 'clean' | 'saved' | UnsavedDocument['status'];
}

export interface TextEditor {
  /** Null until the text has been read. */
  read(): string | null;
  /** Null while it can't, such as while a letter is being composed. */
  show(change: () => string): string | null;
}

interface ShownText {
  editor: TextEditor;
  /** What it last had in common with the document's text. */
  common: string;
  isChanged: boolean;
  /** Null once a text is taken that had been refused. */
  onNews(news: DocumentNews | null): void;
}

interface DocumentTextDeps extends Pick<ModuleDeps, 'clock' | 'desktop'> {
  locator: DocumentLocator;
  /** A page may close when its account has left already. */
  account: AbortSignal;
  bots: TextsReadByBots;
  documentCopies: Pick<DocumentCopies, 'note'>;
  isOpen(): boolean;
  /** Keeps the unsaved text on this computer, until it is called with null. */
  keep(unsaved: UnsavedDocument | null): void;
}

const SAVE_DELAY_MS = 800;
/** A large text takes its time on the way, and isn't sent after every word. */
const CHARACTERS_PER_MS = 100;
/** A letter that is being composed ends soon. */
const COMPOSING_MS = 300;
const MOST_LOST = 30;
/** The backend may take a text after the call has ended here, once the line is back. */
const LATE_MS = 10_000;
/** A Bot may write many texts from memory, but two computers that each put back their words would go on for ever. */
const MOST_RESCUES = 10;
/** The host takes no empty revision, and answers with the stored text to one that it doesn't know. */
const UNKNOWN = 'unknown';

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
 * Each document has one text here, whether a page is open or not: pages only attach an editor. The text remembers what
 * it last had in common with the backend, and with each editor. So whatever one of them has changed since then is
 * merged with what the others have, and goes on to them, however late or often it is heard of.
 */
export function createDocumentText({ locator, account, clock, desktop, bots, ...deps }: DocumentTextDeps) {
  const key = documentKeyOf(locator);
  const retries = createRetryPolicy({
    name: 'document-save-again',
    mode: 'until-signal',
    initialDelayMs: 2000,
    maxDelayMs: 60_000,
    jitter: 'equal',
    clock,
  });
  const composing = createDelayPolicy({ name: 'document-composing', delayMs: COMPOSING_MS, clock });
  const state = createCell<DocumentTextState>({ title: null, save: 'clean' }, { name: 'document-text' });
  const editors = new Set<ShownText>();
  let text = '';
  /** What the text last had in common with the backend. */
  let stored: DocumentVersion = { source: '', revision: '' };
  let storedAtMs = 0;
  /** Texts that were sent, and of which nobody knows whether they arrived. */
  let lost: readonly string[] = [];
  /** The same for earlier saves. Until `untilMs`, one of them may still arrive over a newer text. */
  let late = { texts: lost, untilMs: 0 };
  let sending: Promise<unknown> | null = null;
  let problem: { sent: string; refusal: SaveRefusal | null } | null = null;
  let failures = 0;
  /** Whether something was saved since the page was opened. */
  let hasSaved = false;
  /** Whether somebody has written what wasn't read yet. */
  let isBehind = false;
  let isReading = false;
  /** How often the user's words were put back since they typed last. */
  let rescues = 0;
  /** Text that the user has elsewhere, or doesn't want. An open page goes on with it. */
  let forgotten: string | null = null;
  /** The version that the copy has already, or must not get. */
  let copied = stored;
  let groupChatId: string | undefined;
  let [nextSave, nextTry, nextShow]: [Handle | null, RetryWait | null, Handle | null] = [null, null, null];

  const isSaved = () => text === stored.source && lost.length === 0;
  const tell = (news: DocumentNews | null) => editors.forEach(({ onNews }) => onNews(news));
  const publish = () => {
    if (!account.aborted) note();
  };
  const note = () => {
    if (text === forgotten && editors.size === 0 && !sending)
      [text, lost, problem] = [stored.source, [], null];
    const title = titleOfDocument(text);
    const refusal = problem?.refusal ?? undefined;
    const status = sending || !problem ? 'saving' : refusal ? 'refused' : 'failed';
    state.set({ title, save: !isSaved() ? status : hasSaved ? 'saved' : 'clean' });
    // The first one is the likeliest to have arrived, and the last may be on its way.
    const sent = lost.filter((_, index) => index === 0 || index === lost.length - 1);
    const made = { source: text, base: stored, baseAtMs: storedAtMs, sent };
    const isKept = !isSaved() && text !== forgotten;
    deps.keep(isKept ? { locator, title: title ?? '', ...made, status, refusal } : null);
  };
  /** Whoever opens the document again without a network sees the newest that was known. */
  const keepCopy = (isLeft = editors.size === 0) => {
    if (!isLeft || account.aborted || copied === stored) return;
    copied = stored;
    const title = titleOfDocument(stored.source) ?? '';
    deps.documentCopies.note({ locator, title, ...stored, readAtMs: storedAtMs });
  };

  function takeTyped(): void {
    for (const shown of editors) {
      const typed = shown.isChanged ? shown.editor.read() : null;
      if (typed === null) continue;
      text = mergeDocuments({ base: shown.common, mine: typed, theirs: text }).source;
      Object.assign(shown, { common: typed, isChanged: false });
    }
  }
  function show(): void {
    nextShow?.dispose();
    takeTyped();
    for (const shown of editors)
      if (shown.common !== text && shown.editor.show(() => text) !== null) shown.common = text;
    const isWaiting = [...editors].some(({ common }) => common !== text);
    nextShow = isWaiting ? composing.arm(show) : null;
  }

  function noteStored({ source, revision }: DocumentVersion, isOwn: boolean): void {
    stored = { source, revision };
    storedAtMs = clock.now();
    bots.noteStood(key, source, isOwn);
    if (isBehind) bots.noteWritten(key);
  }
  /** What somebody else's version was made of. */
  function baseWith(source: string): string {
    const newest = findArrived(stored.source, lost, source);
    if (newest !== stored.source) bots.noteStood(key, newest, true);
    const read = bots.findRead(key, newest, source);
    if (read === newest || rescues === MOST_RESCUES) return newest;
    rescues++;
    return read;
  }
  /** Takes a version that is somebody else's, or the user's own if its answer was lost. */
  function takeStored(version: DocumentVersion): void {
    takeTyped();
    const before = text;
    // A Bot may have been asked to put back what stood there.
    const mayBeLate = clock.monotonicNow() < late.untilMs && !bots.haveWorked();
    const own = [...(mayBeLate ? late.texts : []), stored.source, ...lost];
    // The backend drops or adds blank lines at the end, which is no change of anybody's.
    const known = own.findLast((text) => isSameText(text, version.source));
    const theirs = known ?? version.source;
    const base = known ?? baseWith(theirs);
    const { source, hasDoubled } = mergeDocuments({ base, mine: text, theirs });
    text = source;
    if (lost.includes(theirs)) lost = [];
    noteStored({ source: theirs, revision: version.revision }, known !== undefined || text !== theirs);
    show();
    publish();
    if (text !== before) tell({ kind: hasDoubled ? 'doubled' : before === base ? 'changed' : 'merged' });
    if (!isSaved()) saveSoon();
  }

  /**
   * Returns why it failed, or null. What was refused is sent again only after a change, or when the user asks for it.
   */
  async function save({ isAskedFor = false } = {}): Promise<unknown> {
    for (const timer of [nextSave, nextTry]) timer?.dispose();
    nextSave = null;
    takeTyped();
    const isRefused = problem?.refusal && problem.sent === text;
    if (account.aborted || (isRefused && !isAskedFor)) return null;
    if (!isSaved()) sending ??= send();
    publish();
    return sending;
  }
  const saveSoon = () => {
    const delayMs = SAVE_DELAY_MS + Math.round(text.length / CHARACTERS_PER_MS);
    nextSave ??= createDelayPolicy({ name: 'document-save', delayMs, clock }).arm(() => void save());
  };

  async function send(): Promise<unknown> {
    let sent = text;
    try {
      do {
        sent = text;
        // The first one is the likeliest to have arrived: the line has failed since.
        lost = [...(lost.length < MOST_LOST ? lost : lost.toSpliced(1, 1)), sent];
        const revision = stored.revision || UNKNOWN;
        const answer = await desktop.saveDocument({ locator, source: sent, revision });
        account.throwIfAborted();
        bots.noteLine(true);
        if (answer.kind === 'changed') takeStored(answer.current);
        else noteStored({ source: sent, revision: answer.revision }, true);
        const unanswered = lost.filter((earlier) => earlier !== sent);
        if (unanswered.length > 0) late = { texts: unanswered, untilMs: clock.monotonicNow() + LATE_MS };
        lost = [];
        publish();
      } while (!isSaved());
      if (problem?.refusal) tell(null);
      [problem, failures, hasSaved] = [null, 0, deps.isOpen()];
      keepCopy();
      return null;
    } catch (error) {
      if (account.aborted) return error;
      const refusal = refusalOf(error);
      problem = { sent, refusal };
      if (refusal) {
        lost = [];
        tell(refusal);
        saveSoon();
      } else {
        bots.noteLine(false);
        if (deps.isOpen()) saveAgain();
      }
      return error;
    } finally {
      sending = null;
      publish();
      if (isBehind) noteWritten();
    }
  }
  function saveAgain(): void {
    nextTry = retries.schedule(++failures);
    // Fails when another save has come first.
    nextTry.elapsed.then(
      () => save(),
      () => {},
    );
  }

  async function read(): Promise<DocumentSnapshot> {
    const before = stored;
    const snapshot = await desktop.getDocument({ locator, ...(groupChatId && { groupChatId }) });
    if (account.aborted) return snapshot;
    // It may be older than what was saved or read since it was asked for.
    if (sending || stored !== before) noteWritten();
    else {
      takeStored(snapshot);
      keepCopy();
    }
    return snapshot;
  }
  /** One read after the other: a Bot may write many times within one. */
  async function catchUp(): Promise<void> {
    if (isReading) return;
    isReading = true;
    try {
      while (isBehind && !sending && !account.aborted) {
        isBehind = false;
        await read();
      }
    } catch (error) {
      // The next reconnect looks again, unless that is of no use.
      isBehind ||= refusalOf(error) === null;
      throw error;
    } finally {
      isReading = false;
    }
  }
  function noteWritten(): void {
    isBehind = true;
    bots.noteWritten(key);
    reportOutcome('document-read', catchUp());
  }

  const flush = () => {
    void save();
    keepCopy(true);
  };
  return {
    state,
    source: () => text,
    noteWritten,
    /** For a page that opens. */
    read(inGroupChat: string | undefined): Promise<DocumentSnapshot> {
      groupChatId = inGroupChat;
      return read();
    },
    /**
     * For a page that opens without a network. The copy may be older than what is known here, or newer if another
     * window made it.
     */
    takeCopy(copy: DocumentCopy): void {
      if (!isSaved() || copy.readAtMs <= storedAtMs) return;
      takeStored(copy);
      [storedAtMs, copied] = [copy.readAtMs, stored];
    },
    /** What an earlier start or another window has written and couldn't save. */
    takeUnsaved({
      source,
      base,
      baseAtMs,
      sent,
    }: Pick<UnsavedDocument, 'source' | 'base' | 'baseAtMs' | 'sent'>): void {
      takeTyped();
      // Merging it into a text that is older than its base would bring words in twice.
      if (isSaved() && baseAtMs >= storedAtMs) {
        text = source;
        noteStored(base, true);
        // The copy may be newer.
        [storedAtMs, copied] = [baseAtMs, stored];
      } else {
        const known = baseAtMs > storedAtMs ? base.source : findArrived(base.source, sent, stored.source);
        text = mergeDocuments({ base: known, mine: source, theirs: text }).source;
      }
      // What was made of another version may have words that this window has yet to read.
      if (isSameText(base.source, stored.source)) lost = [...sent, ...lost];
      problem ??= { sent: source, refusal: null };
      show();
      publish();
    },
    save,
    forget(): void {
      forgotten = text;
      publish();
    },
    /** Saves what hasn't been, without waiting. */
    flush,
    /** The line may be back. */
    lookAgain(): void {
      if (isBehind) noteWritten();
      void save();
    },
    async retitle(title: string): Promise<void> {
      takeTyped();
      text = retitleDocument(text, title);
      show();
      const failure = await save({ isAskedFor: true });
      if (failure !== null) throw failure;
    },
    /** The editor shows `common`, which was the document's text as it was opened. */
    attach({ editor, common, onNews }: Omit<ShownText, 'isChanged'>) {
      const shown: ShownText = { editor, common, isChanged: false, onNews };
      editors.add(shown);
      show();
      void save({ isAskedFor: true });
      return {
        noteEdit(): void {
          shown.isChanged = true;
          [rescues, forgotten] = [0, null];
          saveSoon();
        },
        detach(): void {
          flush();
          editors.delete(shown);
          hasSaved &&= editors.size > 0;
          publish();
        },
      };
    },
    /** For when the account has left. What was typed last waits for its return. */
    dispose(): void {
      for (const timer of [nextSave, nextTry, nextShow]) timer?.dispose();
      takeTyped();
      note();
    },
  };
}

export type DocumentText = ReturnType<typeof createDocumentText>;
