import { joinPhrasePieces } from '../../../foundation/messages/joinPhrasePieces.ts';
import type { StagingRefusal } from '../../../contracts/host/attachments.ts';
import {
  ATTACHMENTS_PER_TURN,
  type AttachmentLimits,
  isVideoName,
  STORE_ATTACHMENT_LIMITS,
  TURN_MEDIA_BUDGET_BYTES,
} from '../../../foundation/model/files/attachmentLimits.ts';
import { texts, translate } from '../messages/activeCatalog.ts';
import { byteSizeText } from '../messages/byteSizeText.ts';
import { text } from './messages.ts';
import type { StagingPlan } from './stagingPlan.ts';

export interface UploadRefusal {
  filename: string;
  reason: StagingRefusal;
}

const REASON_TEXTS = {
  empty: text.oneEmpty,
  folder: text.oneFolder,
  'too-large': text.oneTooLarge,
  missing: text.oneMissing,
  damaged: text.oneDamaged,
  'too-many-pixels': text.oneTooManyPixels,
  failed: text.oneFailed,
} satisfies Record<StagingRefusal, unknown>;

/** One notice for all files that could not be staged. */
export function uploadNoticeText(
  refusals: readonly UploadRefusal[],
  limits: AttachmentLimits = STORE_ATTACHMENT_LIMITS,
): string | null {
  const count = refusals.length;
  if (count === 0) return null;
  // Where a file itself is at fault, trying again won't help, so each is named.
  if (count === 1 || refusals.some(({ reason }) => reason !== 'too-large' && reason !== 'failed'))
    return joinPhrasePieces(
      texts.get().locale,
      refusals.map(({ filename: name, reason }) =>
        translate(REASON_TEXTS[reason], { name, limit: sizeText(limits.forName(name)) }),
      ),
    );
  if (refusals.some(({ reason }) => reason === 'failed')) return translate(text.someFailed, { count });
  const others = refusals.filter(({ filename }) => !isVideoName(filename));
  const limit = Math.max(
    ...(others.length > 0 ? others : [{ filename: '' }]).map((file) => limits.forName(file.filename)),
  );
  return translate(text.someTooLarge, { count, limit: sizeText(limit), videoLimit: sizeText(limits.video) });
}

/** Says which files the turn had no room for. */
export function overflowNoticeText({
  overCount,
  overTurnMediaBudget,
}: Pick<StagingPlan<never>, 'overCount' | 'overTurnMediaBudget'>): string | null {
  const notices = [
    overCount > 0 && translate(text.overCount, { count: overCount, limit: ATTACHMENTS_PER_TURN }),
    overTurnMediaBudget > 0 &&
      translate(text.overBudget, { count: overTurnMediaBudget, limit: sizeText(TURN_MEDIA_BUDGET_BYTES) }),
  ];
  return joinPhrasePieces(texts.get().locale, notices) || null;
}

const sizeText = (bytes: number) => byteSizeText(bytes, texts.get().locale);
