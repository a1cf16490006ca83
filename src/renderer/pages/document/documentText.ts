import type { DocumentSnapshot } from '../../../contracts/host/library.ts';
import type { Handle } from '../../../foundation/clock.ts';
import { titleOfDocument } from '../../../foundation/model/documents/documentTitle.ts';
import { mergeDocuments } from '../../../foundation/model/documents/mergeDocuments.ts';
import { type Cell, createCell } from '../../../foundation/resources/cell.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { createRetryPolicy, type RetryWait } from '../../../foundation/timing/retry.ts';
import type { Client } from '../../client/client.ts';
import {
  type DocumentSaveOutcome,
  type DocumentVersion,
  type DocumentWriter,
  refusalOf,
  type SaveRefusal,
} from '../../client/library/documentSaves.ts';
import type { DocumentEditor } from '../../document-editor/documentEditor.ts';
import type { DocumentMedia } from '../../document-editor/markdown/image.ts';
import { reportOutcome } from '../../platform/errorReports.ts';

/** What somebody else has done to the text. `merged`: the user had written too. `doubled`: in the same place. */
export type ForeignChange = 'changed' | 'merged' | 'doubled';

/** What the user should know of the document, besides whether it is saved. */
export type DocumentNews = { kind: ForeignChange } | SaveRefusal;

export interface DocumentTextDeps {
  client: Pick<
    Client,
    'clock' | 'desktop' | 'documentAssets' | 'documentCopies' | 'documentSaves' | 'pageTitles'
  >;
  snapshot: DocumentSnapshot;
  /** Whether the backend is out of reach, and the snapshot from before. */
  isCopy: boolean;
  groupChatId: string | undefined;
  openEditor(events: { media: Cell<DocumentMedia>; onLoaded(): void; onEdit(): void }): DocumentEditor;
  write(source: string): Promise<DocumentSaveOutcome>;
  noteShown: DocumentWriter['noteShown'];
  goOn: DocumentWriter['goOn'];
  /** Null once a text is taken that had been refused. */
  onNews(news: DocumentNews | null): void;
}

export type DocumentText = ReturnType<typeof openDocumentText>;

const SAVE_DELAY_MS = 800;
/** A large text takes its time on the way, and isn't sent after every word. */
const CHARACTERS_PER_MS = 100;
/** A letter that is being composed ends soon. */
const COMPOSING_MS = 300;
/** Two computers that each put back what the other has taken away would go on for ever. */
const MOST_RESCUES = 3;

/**
 * A document that is open: what is typed is saved a moment later, and what others write comes in beside it. `shown` is
 * the stored version that the text in the editor builds on.
 */
export function openDocumentText({
  client,
  snapshot,
  groupChatId,
  write,
  noteShown,
  ...deps
}: DocumentTextDeps) {
  const { clock, desktop, documentAssets, documentCopies, documentSaves, pageTitles } = client;
  const { locator } = snapshot;
  const delayMs = SAVE_DELAY_MS + Math.round(snapshot.source.length / CHARACTERS_PER_MS);
  const saveDelay = createDelayPolicy({ name: 'document-save', delayMs, clock });
  const retries = createRetryPolicy({
    name: 'document-save-again',
    mode: 'until-signal',
    initialDelayMs: 2000,
    maxDelayMs: 60_000,
    jitter: 'equal',
    clock,
  });
  const composing = createDelayPolicy({ name: 'document-composing', delayMs: COMPOSING_MS, clock });
  const media = createCell<DocumentMedia>({ status: 'loading', urls: new Map() }, { name: 'document-media' });
  let shown: DocumentVersion;
  /** The newest version, while a letter is being composed. Until it comes in, the text in the editor builds on `base`. */
  let waiting: { version: DocumentVersion; base: string; timer: Handle } | null = null;
  /** The newest text that was handed over. */
  let given: string | null = snapshot.source;
  /** Whether the user has changed the text since then. Who only looks at a document never writes it. */
  let isChanged = false;
  let refused: string | null = null;
  let pendingSave: Handle | null = null;
  let [failures, nextTry]: [number, RetryWait | null] = [0, null];
  let [hasHeardOfChange, isReading] = [false, false];
  let isClosed = false;
  /** Whether others have written in the same place as the user, which the page doesn't show yet. */
  let hasDoubled = false;
  /** How often the user's words were put back since they typed last. */
  let rescues = 0;

  const endWait = () => {
    waiting?.timer.dispose();
    waiting = null;
  };
  const build = ({ source, revision }: DocumentVersion, isAnew = false) => {
    endWait();
    shown = { source, revision };
    noteShown(shown, isAnew);
  };
  /** Whoever opens the document again without a network sees the newest that was known. */
  const keepCopy = () => {
    if (shown !== atFirst)
      documentCopies.note({ ...snapshot, ...shown, title: titleOfDocument(shown.source) ?? '' });
  };
  /** What was typed before the document was closed. */
  const kept = documentSaves.find(locator);
  /** While that is saved, the snapshot may have any state of it. */
  const isNewest = !deps.isCopy && documentSaves.isSettled(locator);
  build(kept?.base ?? snapshot, true);
  /** The snapshot is as new, or newer. */
  const atFirst = shown!;
  if (kept) deps.goOn();

  const readPictures = async () => {
    const names = editor.pictures().filter((name) => !media.get().urls.has(name));
    if (names.length === 0) return media.update(({ urls }) => ({ status: 'ready', urls }));
    try {
      const urls = await documentAssets.urlsFor(locator, names, groupChatId);
      media.update((known) => ({ status: 'ready', urls: new Map([...known.urls, ...urls]) }));
    } catch {
      // The text is there all the same, and the pictures come with the next read.
      media.update((known) => ({ ...known, status: 'failed' }));
    }
  };

  /** What was refused is sent again only when the user asks for it. */
  const save = async ({ isAskedFor = false } = {}): Promise<void> => {
    pendingSave?.dispose();
    pendingSave = null;
    nextTry?.dispose();
    const source = isChanged ? editor.read() : null;
    if (source === null || source === given || (source === refused && !isAskedFor)) return;
    given = source;
    isChanged = false;
    noteSaved(source, await write(source));
  };
  const saveAgain = () => {
    nextTry?.dispose();
    nextTry = retries.schedule(++failures);
    // Fails when another save has come first.
    reportOutcome(
      'document-save',
      nextTry.elapsed.then(
        () => save(),
        () => {},
      ),
    );
  };
  const saveSoon = () => {
    pendingSave ??= saveDelay.arm(() => reportOutcome('document-save', save()));
  };

  function noteSaved(source: string, outcome: DocumentSaveOutcome): void {
    if (isClosed || outcome.kind === 'overtaken') return;
    if (outcome.kind === 'failed') {
      // The next change, a press or a reconnect tries again, and else time does.
      if (given === source) {
        given = null;
        isChanged = true;
      }
      const refusal = refusalOf(outcome.error);
      if (refusal) {
        refused = source;
        deps.onNews(refusal);
      } else saveAgain();
      return;
    }
    failures = 0;
    if (refused !== null) deps.onNews(null);
    refused = null;
    hasDoubled ||= outcome.hasDoubled;
    if (outcome.version.source === source) build(outcome.version);
    // Otherwise a newer text is on its way. It lacks what others have written, and its answer brings that.
    else if (given === null || given === source) {
      bringIn(outcome.version, source, hasDoubled ? 'doubled' : 'merged');
      hasDoubled = false;
    }
    if (hasHeardOfChange) reportOutcome('document-read', readNewest());
  }

  /** `base` is what the text in the editor and the new version have in common. */
  function bringIn(version: DocumentVersion, base: string, change: ForeignChange): void {
    endWait();
    if (isClosed) return;
    let doubled = change === 'doubled';
    const next = editor.show((current) => {
      const merged = mergeDocuments({ base, mine: current, theirs: version.source });
      doubled ||= merged.hasDoubled;
      return merged.source;
    });
    if (next === null) {
      waiting = { version, base, timer: composing.arm(() => bringIn(version, base, change)) };
      return;
    }
    build(version);
    given = version.source;
    isChanged = next !== version.source;
    if (isChanged) saveSoon();
    deps.onNews({ kind: doubled ? 'doubled' : change });
    void readPictures();
  }

  const newestKnown = () => waiting?.version ?? shown;

  async function readNewest(): Promise<void> {
    hasHeardOfChange = true;
    // A save on its way brings the news itself, or is the news. A read looks again once it ends.
    if (isClosed || isReading || !documentSaves.isSettled(locator)) return;
    hasHeardOfChange = false;
    isReading = true;
    const before = newestKnown();
    let newest: DocumentSnapshot;
    try {
      newest = await desktop.getDocument({ locator, ...(groupChatId && { groupChatId }) });
    } catch (error) {
      isReading = false;
      if (hasHeardOfChange) return readNewest();
      // The next reconnect or save looks again.
      hasHeardOfChange = refusalOf(error) === null;
      throw error;
    }
    isReading = false;
    if (isClosed) return;
    // The answer may be older than what has been saved since then.
    const isLate = newestKnown() !== before || !documentSaves.isSettled(locator);
    if (!isLate && newest.revision !== newestKnown().revision) showNewest(newest);
    if (isLate || hasHeardOfChange) await readNewest();
  }

  function showNewest(newest: DocumentSnapshot): void {
    const arrived = documentSaves.findArrived(locator, newest.source);
    if (arrived) {
      const version = { source: arrived.sent, revision: newest.revision };
      noteSaved(arrived.given, { kind: 'saved', title: newest.title, version, hasDoubled: false });
    } else {
      const isGivenUp = rescues === MOST_RESCUES;
      const known = waiting?.base ?? shown.source;
      const base = isGivenUp ? known : documentSaves.baseWith(locator, known, newest.source);
      if (base !== known) rescues++;
      bringIn(newest, base, editor.read() === base ? 'changed' : 'merged');
    }
  }

  const editor = deps.openEditor({
    media,
    onLoaded() {
      void readPictures();
      if (!kept) return;
      editor.show(() => kept.source);
      const isOwn = [kept, kept.base].some(({ source }) => source.trimEnd() === snapshot.source.trimEnd());
      if (isNewest && !isOwn) showNewest(snapshot);
      given = null;
      isChanged = true;
      reportOutcome('document-save', save());
    },
    onEdit() {
      rescues = 0;
      isChanged = true;
      saveSoon();
      void readPictures();
    },
  });
  const stopListening = pageTitles.subscribeWrites((page) => {
    const isOwn =
      page.kind === 'document' && page.storeId === locator.storeId && page.documentId === locator.documentId;
    if (isOwn) reportOutcome('document-read', readNewest());
  });
  const stopRetrying = documentCopies.subscribeReconnects(() => {
    if (failures > 0) reportOutcome('document-save', save());
    if (hasHeardOfChange) reportOutcome('document-read', readNewest());
  });

  return {
    editor,
    noteSaved,
    retrySave: () => reportOutcome('document-save', save({ isAskedFor: true })),
    /** Saves what hasn't been, without waiting. */
    flush(): void {
      reportOutcome('document-save', save());
      keepCopy();
    },
    /** The text with another title, which counts as given: whoever asks for it saves it. */
    retitle(title: string): string | null {
      const source = editor.retitle(title);
      if (source !== null) given = source;
      return source;
    },
    close() {
      reportOutcome('document-save', save());
      keepCopy();
      isClosed = true;
      stopListening();
      stopRetrying();
      endWait();
      editor.destroy();
    },
  };
}
