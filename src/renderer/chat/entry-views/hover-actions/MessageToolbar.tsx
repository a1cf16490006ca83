import { type ComponentProps, useRef, useState } from 'react';
import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { clamp } from '../../../../foundation/clamp.ts';
import { KitToolbar, KitToolbarButton } from '../../../platform/app-kit/buttons/KitToolbar.tsx';
import { useTexts, useTranslate } from '../../../platform/messages/useTranslate.ts';
import { announce } from '../../../platform/overlays/announcements.ts';
import { useTimedFlag } from '../../../platform/timing/useTimedFlag.ts';
import { Tooltip } from '../../../platform/ui-kit/floating/Tooltip.tsx';
import { entryTimestampOf } from '../../rows/entryTraits.ts';
import { formatTimeOfDay, formatTranscriptTimestamp } from '../../rows/timestamps.ts';
import { rowElementsOf } from '../shell/rowFocus.ts';
import { text as memoText } from '../../voice-memos/messages.ts';
import { useReadAloud } from '../../voice-memos/useReadAloud.ts';
import { ReactionPicker } from '../reactions/ReactionPicker.tsx';
import { AnchorPortal } from './AnchorPortal.tsx';
import { text } from './messages.ts';
import './messageToolbar.css';
import { hasArrived, type MessageHandlers, useMessageActions } from './useMessageActions.ts';

export interface MessageToolbarProps extends MessageHandlers {
  entry: TranscriptEntry;
  /** The box of the message, at whose upper edge the toolbar floats. */
  anchor: Element;
  isPicking: boolean;
  onPickingChange(isPicking: boolean): void;
}

/** A message this far below the top of the conversation has its toolbar in full view. */
const CLEARANCE_PX = 48;

/** What the toolbar would hide, besides text. */
const SOLID = 'img, video, canvas, svg, button, table, pre';

/** Whether the toolbar, where it stands, hides something of a message. */
function coversContent(toolbar: HTMLElement, message: Element): boolean {
  const place = toolbar.getBoundingClientRect();
  const range = document.createRange();
  const nodes = document.createTreeWalker(message, NodeFilter.SHOW_ELEMENT | NodeFilter.SHOW_TEXT);
  for (let node = nodes.nextNode(); node; node = nodes.nextNode()) {
    if (toolbar.contains(node)) continue;
    if (node instanceof Element && !node.matches(SOLID)) continue;
    range.selectNode(node);
    for (const { left, right, top, bottom } of range.getClientRects()) {
      if (top >= place.bottom) return false;
      if (bottom > place.top && right > place.left && left < place.right) return true;
    }
  }
  return false;
}

/** Above a message, the toolbar stands at the far edge, unless it would touch the message before it there. */
function standsAtStart(toolbar: HTMLElement, anchor: Element, log: Element): boolean {
  const row = anchor.closest<HTMLElement>('.tamb-row');
  if (!row) return false;
  const ownPartsPx = anchor.getBoundingClientRect().top - row.getBoundingClientRect().top;
  // A name or a pager of the row's own is between them.
  if (ownPartsPx > Number.parseFloat(getComputedStyle(row).paddingTop) + 1) return false;
  if (row.dataset['groupStart']) return true;
  const rows = rowElementsOf(log);
  const before = rows[rows.indexOf(row) - 1]?.querySelector('.tamb-row-content');
  if (!before || !coversContent(toolbar, before)) return false;
  toolbar.toggleAttribute('data-at-start', true);
  return !coversContent(toolbar, before);
}

/** Puts the toolbar beside the message, or above it if there is no room, and keeps it in view as a long one scrolls. */
function placeToolbar(toolbar: HTMLElement, anchor: Element): (() => void) | undefined {
  const log = anchor.closest('[role="log"]');
  if (!log) return;
  const roomPx = (anchor.parentElement?.clientWidth ?? 0) - anchor.clientWidth;
  const isBubble = anchor.matches('[data-role="user"]');
  toolbar.toggleAttribute('data-beside', !isBubble || roomPx > toolbar.offsetWidth);
  // A card has controls at its far edge, which the toolbar would cover there and on its way down.
  const isCard = anchor.closest('[data-card-frame]') !== null;
  if (!isBubble && (isCard || coversContent(toolbar, anchor))) toolbar.removeAttribute('data-beside');
  const isAbove = !isBubble && !toolbar.hasAttribute('data-beside');
  toolbar.toggleAttribute('data-at-start', isAbove && standsAtStart(toolbar, anchor, log));
  if (isCard) return;
  const place = () => {
    const { top, bottom } = anchor.getBoundingClientRect();
    // Result cards have controls at their far edge, so the toolbar keeps to the text above them.
    const endPx = anchor.querySelector('.tamb-card-stack')?.getBoundingClientRect().top ?? bottom;
    const hiddenPx = log.getBoundingClientRect().top + CLEARANCE_PX - top;
    const shiftPx = clamp(hiddenPx, 0, Math.max(0, endPx - top - CLEARANCE_PX));
    toolbar.toggleAttribute('data-shifted', shiftPx > 0);
    toolbar.style.translate = `0 ${shiftPx}px`;
  };
  place();
  log.addEventListener('scroll', place, { passive: true });
  return () => log.removeEventListener('scroll', place);
}

export function MessageToolbar({
  entry,
  anchor,
  isPicking,
  onPickingChange,
  ...handlers
}: MessageToolbarProps) {
  const texts = useTexts();
  const { say } = texts;
  const reactButton = useRef<HTMLButtonElement>(null);
  const [attach] = useState(
    () => (toolbar: HTMLDivElement | null) => (toolbar ? placeToolbar(toolbar, anchor) : undefined),
  );
  const actions = useMessageActions(entry, !hasArrived(entry), handlers);
  const reading = useReadAloud(entry);
  if (!actions.hasActions) return null;
  const { onCopy, onDownload, onExpand } = handlers;
  const timestampMs = entryTimestampOf(entry);
  return (
    <AnchorPortal anchor={anchor}>
      <KitToolbar
        ref={attach}
        className="tamb-row-actions"
        aria-label={say(text.actions)}
        data-find-skip=""
        data-focus-passing=""
      >
        {timestampMs !== null && (
          <span
            className="tamb-row-actions__time"
            title={formatTranscriptTimestamp(texts, timestampMs)}
            aria-hidden
          >
            {formatTimeOfDay(texts, timestampMs)}
          </span>
        )}
        {actions.canReact && (
          <Action
            ref={reactButton}
            icon="smile"
            label={say(text.react)}
            aria-haspopup="dialog"
            aria-expanded={isPicking}
            onClick={() => onPickingChange(!isPicking)}
          />
        )}
        {actions.isReplyActionVisible && (
          <Action icon="reply" label={say(text.reply)} onClick={actions.handleReply} />
        )}
        {actions.handleCreateThread && (
          <Action icon="chat-bubble" label={say(text.startThread)} onClick={actions.handleCreateThread} />
        )}
        {reading && (
          <Action
            icon={reading.isShown ? 'speaker-slash' : 'speaker'}
            label={say(reading.isShown ? memoText.stopReading : memoText.readAloud)}
            heldReason={reading.heldReason}
            onClick={reading.toggle}
          />
        )}
        {onCopy && <CopyAction onCopy={onCopy} />}
        {onDownload && (
          <Action icon="arrow-bracket-to-down" label={say(text.download)} onClick={onDownload} />
        )}
        {onExpand && <Action icon="arrows-expand-simple" label={say(text.expand)} onClick={onExpand} />}
      </KitToolbar>
      {isPicking && (
        <ReactionPicker entry={entry} anchor={reactButton} onClose={() => onPickingChange(false)} />
      )}
    </AnchorPortal>
  );
}

function Action({ label, ...button }: ComponentProps<typeof KitToolbarButton> & { label: string }) {
  const control = <KitToolbarButton size="sm" iconSize="sm" aria-label={label} {...button} />;
  // A held button says why in a tooltip of its own.
  if (button.heldReason) return control;
  return (
    <Tooltip content={label} placement="top">
      {control}
    </Tooltip>
  );
}

function CopyAction({ onCopy }: { onCopy: () => Promise<void> }) {
  const say = useTranslate();
  const [isFresh, setIsFresh] = useTimedFlag(2000);
  const [hasFailed, setHasFailed] = useState(false);
  const tell = (isCopied: boolean) => {
    setHasFailed(!isCopied);
    setIsFresh(true);
    announce(say(isCopied ? text.copied : text.copyFailed));
  };
  const copy = () =>
    void onCopy().then(
      () => tell(true),
      () => tell(false),
    );
  if (!isFresh) return <Action icon="copy" label={say(text.copy)} onClick={copy} />;
  return (
    <Action
      icon={hasFailed ? 'exclamation-circle' : 'check'}
      label={say(hasFailed ? text.copyFailed : text.copied)}
      onClick={copy}
    />
  );
}
