import type { TranscriptEntry } from '../../../../../card-formats/transcriptEntry.ts';
import { draftModeOf, type PostedDraft, postedDraftOf } from '../../../../client/entries/draftEntry.ts';
import { MESSAGE_COLUMN_PX } from '../../messageColumn.ts';
import type { DraftFooterWidths } from '../draftFooterWidths.ts';
import { characterLines, requestBlocks } from './blocks.ts';

// The parts of a draft's card, as `agent-requests/drafts/draft.css` draws them.
const FRAME_PX = 96;
const FIELD_PX = 24;
const FIELD_LINE_PX = 20;
const LABEL_COLUMNS = 9;
const BODY_LINE_PX = 22;
const GAP_PX = 8;
const BUTTONS_PX = 32;
const NOTE_PX = requestBlocks.textLinePx + GAP_PX;
const ATTACHMENT_PX = 59;
const RULE_NOTICE_PX = 62;
const INSETS_PX = 34;
const BODY_CHARACTER_PX = 6.6;
/** With less room than this, a footer that wasn't measured has its control on a line of its own. */
const ONE_LINE_FOOTER_PX = 340;

/** What the buttons and the control beside them take on one line. */
function footerPx({ type }: PostedDraft, footer: DraftFooterWidths | undefined): number {
  if (type === 'imessage-draft') return 0;
  if (!footer || type === 'meeting-chat-draft') return ONE_LINE_FOOTER_PX;
  const { discard, needsApproval } = footer;
  return footer[type === 'slack-draft' ? 'sendMessage' : 'send'] + discard + needsApproval + 2 * GAP_PX;
}

export const DRAFT_PAGER_PX = 40;

const fieldsHeight = (...rows: unknown[]) => GAP_PX + FIELD_PX * rows.filter(Boolean).length;

/** All that a type of draft adds to title, body and buttons. */
function ownPartsHeight(posted: PostedDraft, columns: number): number {
  switch (posted.type) {
    case 'email-draft': {
      const { signatureHtml, attachments = [], macMail } = posted.route;
      const signatureLines = signatureHtml?.split(/<br|<\/(?:p|div|tr)>(?=.*>\s*[^<\s])/i).length ?? 0;
      const { to, cc = [], subject } = posted.draft;
      const wrappedLines = [to.join(', '), cc.join(', '), subject].reduce(
        (lines, value) => lines + characterLines(value, columns - LABEL_COLUMNS) - 1,
        0,
      );
      return (
        fieldsHeight(true, true, true, cc.length, posted.replyTo) +
        wrappedLines * FIELD_LINE_PX +
        (signatureLines && GAP_PX + signatureLines * BODY_LINE_PX) +
        attachments.length * ATTACHMENT_PX +
        (macMail ? NOTE_PX : 0)
      );
    }
    case 'slack-draft':
      return fieldsHeight(
        true,
        posted.verified?.workspace ?? posted.draft.workspace,
        posted.verified?.thread ?? posted.draft.thread,
      );
    case 'meeting-chat-draft':
      return NOTE_PX;
    case 'imessage-draft':
      return fieldsHeight(true) + NOTE_PX;
  }
}

/** Null for an entry that is no draft. */
export function draftCardHeight(
  entry: TranscriptEntry,
  { rowWidthPx, draftFooter }: { rowWidthPx: number; draftFooter?: DraftFooterWidths } = {
    rowWidthPx: MESSAGE_COLUMN_PX,
  },
): number | null {
  const posted = postedDraftOf(entry);
  if (!posted || entry.kind !== 'send-message') return null;
  const mode = draftModeOf(entry);
  if (mode === 'settled') return requestBlocks.settledPx;

  const innerPx = rowWidthPx - INSETS_PX;
  const columns = Math.floor(innerPx / BODY_CHARACTER_PX);
  const bodyPx = BODY_LINE_PX * characterLines(posted.draft.body, columns);
  const wrapsFooter = mode === 'editable' && innerPx < footerPx(posted, draftFooter);
  const noticeCount = Array.isArray(entry.message.autoReviewNotices)
    ? entry.message.autoReviewNotices.length
    : 0;
  const notesPx =
    (mode === 'editable' && entry.draftSendRefused ? NOTE_PX : 0) + noticeCount * RULE_NOTICE_PX;
  return (
    FRAME_PX +
    ownPartsHeight(posted, columns) +
    bodyPx +
    notesPx +
    BUTTONS_PX +
    (wrapsFooter ? BUTTONS_PX + GAP_PX : 0)
  );
}
