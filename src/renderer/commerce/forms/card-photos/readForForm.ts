import type { MessageId } from '../../../../foundation/messages/defineMessages.ts';
import type { CardPhotos } from '../../../client/vault/cardPhotos.ts';
import { captureError } from '../../../platform/errorReports.ts';
import { type CardFields, cardPhotoFieldsOf } from './cardPhotoFields.ts';
import { text } from './messages.ts';

export interface PhotoReadForForm {
  message: MessageId;
  values?: CardFields;
  /** Reading the same photos again may help. */
  canRetry: boolean;
}

const UNREAD = {
  rate_limited: { message: text.rateLimited, canRetry: true },
  unavailable: { message: text.unavailable, canRetry: true },
  refused: { message: text.refused, canRetry: false },
  invalid_photo: { message: text.invalidPhotos, canRetry: false },
  not_found: { message: text.notFound, canRetry: true },
};

/** Absent when the signal has aborted. Never rejects. */
export async function readCardPhotoForForm(
  readCardPhoto: CardPhotos['readCardPhoto'],
  files: readonly File[],
  signal: AbortSignal,
): Promise<PhotoReadForForm | undefined> {
  try {
    const photos = await Promise.all(
      files.map(async (file) => ({ image: await file.bytes(), mimeType: file.type })),
    );
    const read = await readCardPhoto({ photos }, { signal });
    if (signal.aborted) return undefined;
    if (read.outcome !== 'read') return UNREAD[read.outcome];
    const values = cardPhotoFieldsOf(read);
    if (Object.keys(values).length === 0) return UNREAD.not_found;
    return {
      message: values.cc_number && values.cc_exp ? text.filled : text.partlyFilled,
      values,
      canRetry: false,
    };
  } catch (error) {
    if (signal.aborted) return undefined;
    captureError(error, { area: 'card-photo-fill' });
    return { message: text.failed, canRetry: true };
  }
}
