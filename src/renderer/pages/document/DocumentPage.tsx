import { type KeyboardEvent, useEffect, useEffectEvent, useRef, useState } from 'react';
import type { DocumentLocator } from '../../../contracts/host/pages.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { copyUnsavedText } from '../../client/library/copyUnsavedText.ts';
import { documentKeyOf } from '../../client/library/documentEntries.ts';
import type { DocumentNews } from '../../client/library/documentText.ts';
import { useShowToast } from '../../client/notices/Toasts.tsx';
import { useClient } from '../../client/useClient.tsx';
import type { DocumentContext } from '../../document-editor/documentContext.ts';
import { openDocumentEditor } from '../../document-editor/documentEditor.ts';
import { createDocumentToolbar } from '../../document-editor/toolbar/documentToolbar.ts';
import { DocumentToolbar } from '../../document-editor/toolbar/DocumentToolbar.tsx';
import { createNodePortals, NodePortalHost } from '../../document-editor/nodePortals.tsx';
import { leaveSearch } from '../../file-viewers/find/leaveSearch.ts';
import { useFindKey } from '../../file-viewers/find/useFindKey.ts';
import { useReadingPlace } from '../../file-viewers/useReadingPlace.ts';
import { useReadingFocus } from '../../platform/behaviours/useReadingFocus.ts';
import { KitNotice } from '../../platform/app-kit/banner/KitNotice.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { captureError, reportOutcome } from '../../platform/errorReports.ts';
import { dateText } from '../../platform/messages/dateTexts.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { PageSkeleton } from '../frames/PageSkeleton.tsx';
import { DocumentFindBar } from './DocumentFindBar.tsx';
import { text } from './messages.ts';
import { type ShownDocument, showDocumentText } from './showDocumentText.ts';
import { useDocumentLinks } from './useDocumentLinks.tsx';
import type { DocumentLoadState } from './useDocumentLoad.ts';
import type { DocumentPageState } from './useDocumentPage.ts';
import '../../document-editor/document.css';
import '../page.css';
import './document.css';

/** How long news that asks nothing of the user may lie over the text. */
const reading = createDelayPolicy({ name: 'document-news', delayMs: 12_000 });

type ReadyLoad = Extract<DocumentLoadState, { kind: 'ready' }>;

/** The document itself, with the search and the news of what others have written. */
export function DocumentPage({ page }: { page: DocumentPageState }) {
  const { load, request } = page.document;
  const { title } = page.stageTitle;
  const [failedLoad, setFailedLoad] = useState<number | null>(null);
  const [shownLoad, setShownLoad] = useState<number | null>(null);
  const isReady = load.kind === 'ready' && load.loadId !== failedLoad;
  const isFailed = load.kind === 'error' || (load.kind === 'ready' && !isReady);
  return (
    <div className="tamb-document-page">
      {isReady && (
        <DocumentBody
          key={load.loadId}
          page={page}
          load={load}
          onLoaded={() => setShownLoad(load.loadId)}
          onFailed={() => setFailedLoad(load.loadId)}
        />
      )}
      {isFailed ? (
        <DocumentFailure
          isGone={load.kind === 'error' && load.isGone}
          locator={page.target.locator}
          title={title}
          onRetry={request}
        />
      ) : (
        <PageSkeleton layout="document" isLoaded={isReady && shownLoad === load.loadId} title={title} />
      )}
    </div>
  );
}

interface DocumentBodyProps {
  page: DocumentPageState;
  load: ReadyLoad;
  onLoaded(): void;
  onFailed(): void;
}

function DocumentBody({ page, load, onLoaded, onFailed }: DocumentBodyProps) {
  const { target, engagement } = page;
  const { canEdit, copiedAtMs } = load;
  const client = useClient();
  const scroller = useRef<HTMLDivElement>(null);
  const place = useRef<HTMLDivElement>(null);
  const [portals] = useState(createNodePortals);
  const [context] = useState(() => createCell<DocumentContext>({ editable: canEdit, isStreaming: false }));
  const [open, setOpen] = useState<ShownDocument | null>(null);
  const [news, setNews] = useState<DocumentNews | null>(null);
  const [findNonce, setFindNonce] = useState(0);
  const { links, menu } = useDocumentLinks(target.locator, target.groupChatId);
  const { say } = useTexts();
  const showToast = useShowToast();
  const isMac = client.desktop.initialEnvironment.platform === 'mac';
  const [toolbar] = useState(() =>
    createDocumentToolbar({
      say,
      isMac,
      onUserFormattingAction: (source) =>
        engagement.attempt(source === 'button' ? 'toolbar' : 'shortcut', true),
    }),
  );
  useEffect(() => context.set({ editable: canEdit, isStreaming: false }), [context, canEdit]);

  const start = useEffectEvent((element: HTMLElement) =>
    showDocumentText({
      client,
      text: page.text,
      locator: target.locator,
      groupChatId: target.groupChatId,
      onNews: setNews,
      openEditor: ({ source, media, onLoaded: onRead, onEdit }) =>
        openDocumentEditor({
          element,
          source,
          label: page.stageTitle.title,
          portals,
          context,
          media,
          links,
          scroller,
          extensions: [toolbar.extension],
          onLoaded() {
            onRead();
            onLoaded();
          },
          onFailed(error) {
            captureError(error, { area: 'document-show' });
            onFailed();
          },
          onEdit,
        }),
    }),
  );
  useEffect(() => {
    if (!place.current) return undefined;
    // The editor takes the element over, so each editor needs its own.
    const element = place.current.appendChild(document.createElement('div'));
    const opened = start(element);
    setOpen(opened);
    return () => {
      opened.close();
      element.remove();
    };
  }, []);

  useReadingFocus(scroller);
  // Also keeps the place of somebody who reads a copy until the document itself is there.
  useReadingPlace(scroller, documentKeyOf(target.locator));
  useFindKey(
    () => scroller.current,
    () => setFindNonce((before) => before + 1),
  );
  const onKeyDown = (event: KeyboardEvent) => {
    const isCommand = event.ctrlKey !== event.metaKey && !event.altKey;
    if (!isCommand && (event.key.length === 1 || event.key === 'Backspace' || event.key === 'Enter'))
      engagement.attempt('typing', canEdit);
    leaveSearch(event, () => {
      setFindNonce(0);
      return findNonce > 0;
    });
  };
  return (
    <>
      <div
        ref={scroller}
        className="tamb-document-scroller"
        // A text that can't be edited takes no focus of its own.
        tabIndex={canEdit ? -1 : 0}
        onKeyDown={onKeyDown}
        // Runs before the editor, to which the browser would give a picture as a part of the text.
        onPasteCapture={(event) => {
          engagement.attempt('paste', canEdit);
          const { types } = event.clipboardData;
          if (!canEdit || types.length === 0 || types.some((type) => type !== 'Files')) return;
          event.preventDefault();
          showToast({ kind: 'error', text: say(text.filesNotTaken) });
        }}
      >
        {/* The text must be the second child with and without a notice, or the reading place would be lost. */}
        <div>
          {copiedAtMs !== undefined && (
            <OfflineNotice copiedAtMs={copiedAtMs} onRetry={page.document.request} />
          )}
        </div>
        <div ref={place} />
      </div>
      <NodePortalHost portals={portals} />
      {menu}
      {open && <DocumentToolbar editor={open.editor.editor} {...{ toolbar, scroller }} />}
      {findNonce > 0 && open && (
        <DocumentFindBar editor={open.editor.editor} focusNonce={findNonce} onClose={() => setFindNonce(0)} />
      )}
      {news && (
        <NewsNotice key={news.kind} news={news} locator={target.locator} onDismiss={() => setNews(null)} />
      )}
    </>
  );
}

interface NewsNoticeProps {
  news: DocumentNews;
  locator: DocumentLocator;
  onDismiss(): void;
}

function NewsNotice({ news, locator, onDismiss }: NewsNoticeProps) {
  const { say } = useTexts();
  const isRefusal = news.kind === 'deleted' || news.kind === 'notYours' || news.kind === 'invalid';
  const isPassing = news.kind === 'changed' || news.kind === 'merged';
  const dismiss = useEffectEvent(onDismiss);
  useEffect(() => {
    const timer = isPassing ? reading.arm(() => dismiss()) : null;
    return () => timer?.dispose();
  }, [isPassing, news]);
  return (
    <div className="tamb-page-news">
      <KitNotice
        title={news.kind === 'invalid' ? news.reason : say(text[news.kind])}
        sentiment={isRefusal || news.kind === 'doubled' ? 'warning' : 'neutral'}
        actions={isRefusal && <CopyUnsavedButton locator={locator} />}
        dismiss={{ kind: 'close', label: say(text.dismiss) }}
        onDismiss={onDismiss}
      />
    </div>
  );
}

function OfflineNotice({ copiedAtMs, onRetry }: { copiedAtMs: number; onRetry(): void }) {
  const { say, locale } = useTexts();
  return (
    <div className="tamb-document-offline">
      <KitNotice
        icon="cloud-off"
        title={say(text.offline, { time: dateText(copiedAtMs, 'dayAndTime', locale) })}
        actions={
          <Button size="sm" variant="secondary" onClick={onRetry}>
            {say(text.retry)}
          </Button>
        }
      />
    </div>
  );
}

interface DocumentFailureProps {
  isGone: boolean;
  locator: DocumentLocator;
  title: string;
  onRetry(): void;
}

function DocumentFailure(props: DocumentFailureProps) {
  const { say } = useTexts();
  const { isGone, title } = props;
  return (
    <div className="tamb-page-failure" role="alert">
      <Icon name="cloud-off" />
      <div>
        <KitText level="body1">
          {isGone ? say(text.deleted) : title ? say(text.failed, { title }) : say(text.failedUntitled)}
        </KitText>
        {!isGone && (
          <KitText level="label" color="tertiary">
            {say(text.failedNote)}
          </KitText>
        )}
      </div>
      {isGone && <CopyUnsavedButton locator={props.locator} />}
      <Button size="sm" variant="secondary" onClick={props.onRetry}>
        {say(text.retry)}
      </Button>
    </div>
  );
}

/** For somebody who had written into a document before it disappeared. */
function CopyUnsavedButton({ locator }: { locator: DocumentLocator }) {
  const { say } = useTexts();
  const { documentTexts } = useClient();
  const showToast = useShowToast();
  const key = documentKeyOf(locator);
  const unsaved = useStoreSelector(documentTexts.unsaved, (all) =>
    all.find((entry) => documentKeyOf(entry.locator) === key),
  );
  if (!unsaved) return null;
  const copy = async () => {
    const isCopied = await copyUnsavedText(documentTexts, unsaved);
    showToast(
      isCopied
        ? { kind: 'success', text: say(text.unsavedCopied) }
        : { kind: 'error', text: say(text.unsavedNotCopied) },
    );
  };
  return (
    <Button size="sm" variant="secondary" onClick={() => reportOutcome('document-copy', copy())}>
      {say(text.copyUnsaved)}
    </Button>
  );
}
