import { useCallback, useState, useSyncExternalStore } from 'react';
import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import type { CanvasLocator } from '../../../contracts/host/pages.ts';
import { canvasLinkOf } from '../../../foundation/model/links/canvasLinks.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { MessageProse } from '../../chat/entry-views/body/MessageProse.tsx';
import type { CardViewProps } from '../../chat/entry-views/pieces/cardRoutes.tsx';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { UnknownMessageRow } from '../../chat/entry-views/pieces/UnknownMessageCard.tsx';
import { EntryRowShell } from '../../chat/entry-views/shell/EntryRowShell.tsx';
import { RowContent } from '../../chat/entry-views/shell/RowContent.tsx';
import { usePageDialog } from '../../chat/links/pageLinks.tsx';
import { entryTimestampOf } from '../../chat/rows/entryTraits.ts';
import { useFeatureGate } from '../../client/experiments/featureGates.ts';
import { useClient } from '../../client/useClient.tsx';
import { FileKindIcon } from '../../platform/app-kit/icons/FileKindIcon.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { writeClipboard } from '../../platform/clipboard/writeClipboard.ts';
import { dateText } from '../../platform/messages/dateTexts.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { ReferencePill } from '../../platform/app-kit/chips/pills.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { PagePressNotices } from '../canvas/PagePressNotices.tsx';
import { InlineCanvas } from './InlineCanvas.tsx';
import './inline.css';
import { text } from './messages.ts';
import { type PageMessage, pageMessageOf } from './pageMessage.ts';

interface PageCardInMessageProps extends CardViewProps<SendMessageEntry> {
  /** A later message shows the page again. */
  isStale?: boolean;
}

/** A message that leads to a canvas, or shows a part of one. */
export function PageCardInMessage({ entry, isStale = false }: PageCardInMessageProps) {
  const page = pageMessageOf(entry);
  if (!page) return <UnknownMessageRow entry={entry} />;
  const href = hrefOf(page);
  return (
    <EntryRowShell entry={entry} onCopy={href ? () => writeClipboard(href) : undefined}>
      <RowContent timestampMs={entryTimestampOf(entry)}>
        <PageInMessage {...{ entry, page }} isSuperseded={isStale} />
      </RowContent>
    </EntryRowShell>
  );
}

const hrefOf = ({ locator }: PageMessage) =>
  locator.kind === 'store' ? canvasLinkOf(locator.storeId, locator.canvasId) : null;

interface PageInMessageProps {
  entry: SendMessageEntry;
  page: PageMessage;
  isSuperseded: boolean;
}

/** The page, or its link where the account has no pages. */
export function PageInMessage(props: PageInMessageProps) {
  const { say } = useTexts();
  if (useFeatureGate('orvo_bot_library_pages')) return <ShownPage {...props} />;
  const { label } = props.page;
  const href = hrefOf(props.page);
  return <MessageProse content={href ? `[${label || say(text.page)}](${href})` : label} isSourceTrusted />;
}

/** When the page last got new content, as far as this window has heard. */
function useWrittenAtMs({ canvasId }: CanvasLocator): number | undefined {
  const { pageTitles } = useClient();
  const read = useCallback(
    () => pageTitles.writtenAtMs({ kind: 'canvas', canvasId }),
    [pageTitles, canvasId],
  );
  return useSyncExternalStore(pageTitles.subscribeWrites, read);
}

function ShownPage({ entry, page, isSuperseded }: PageInMessageProps) {
  const { locator, label, kind, widgetId } = page;
  const { say } = useTexts();
  const { canvasShare, pageTitles } = useClient();
  const { agentId, groupChatId } = useTranscriptInteractions();
  const { state } = canvasShare.handleFor(locator);
  const title = useStoreSelector(state, (read) => shownValue(read)?.title) || label || say(text.page);
  const isDeleted = useStoreSelector(state, (read) => shownValue(read)?.deleted === true);
  const writtenAtMs = useWrittenAtMs(locator);
  const sentAtMs = entryTimestampOf(entry) ?? 0;
  const [knownMs] = useState(() => pageTitles.revisionOf({ kind: 'canvas', canvasId: locator.canvasId }));
  const revision = String(Math.floor(Math.max(writtenAtMs ?? 0, sentAtMs, knownMs)));

  const storeId = locator.kind === 'store' ? locator.storeId : '';
  const dialog = usePageDialog({ kind: 'canvas', locator: { storeId, id: locator.canvasId }, title });
  const target = { locator, title, groupChatId, agentId };
  const wasUpdated = !isSuperseded && !isDeleted && writtenAtMs !== undefined && writtenAtMs > sentAtMs;
  return (
    <>
      {kind === 'widget' && !isSuperseded ? (
        <div className="tamb-page-widget">
          <InlineCanvas {...{ target, revision, widgetId }} />
          <PagePressNotices canvasId={locator.canvasId} />
          <IconButton
            className="tamb-page-widget__open"
            variant="secondary"
            size="sm"
            icon="arrows-expand-simple"
            aria-label={say(text.open, { title })}
            onClick={({ currentTarget }) => dialog.open(currentTarget)}
          />
        </div>
      ) : (
        <section className="tamb-page-card" aria-label={title}>
          <button
            type="button"
            aria-label={say(text.open, { title })}
            onClick={({ currentTarget }) => dialog.open(currentTarget)}
          >
            <FileKindIcon kind="canvas" size={20} />
            <KitText level="heading3" truncate>
              <bdi>{title}</bdi>
            </KitText>
            <Icon name="arrows-expand-simple" size="sm" />
          </button>
          {!isSuperseded && (
            <div className="tamb-page-card__preview" inert>
              <InlineCanvas {...{ target, revision }} />
            </div>
          )}
        </section>
      )}
      {wasUpdated && (
        <PageUpdatedChip locator={locator} title={title} timestampMs={writtenAtMs} onOpen={dialog.open} />
      )}
      {dialog.portal}
    </>
  );
}

interface PageUpdatedChipProps {
  locator: CanvasLocator;
  title: string;
  timestampMs: number;
  onOpen(invoker: HTMLElement): void;
}

/** Says that the page has changed since its message, and leads there. */
function PageUpdatedChip({ locator, title, timestampMs, onOpen }: PageUpdatedChipProps) {
  const { say, locale } = useTexts();
  return (
    <div
      className="tamb-page-updated"
      role="group"
      aria-label={say(text.updatedAt, { time: dateText(timestampMs, 'time', locale) })}
      data-page-updated-chip={locator.canvasId}
    >
      <ReferencePill
        iconName="edit"
        label={say(text.updated, { title })}
        variantClassName="tamb-pill--page-updated"
        onClick={(event) => {
          event.preventDefault();
          onOpen(event.currentTarget);
        }}
      />
    </div>
  );
}
