import type { Client } from '../../../client/client.ts';
import type { DraftAttachment } from '../../../client/send/drafts/composerDraft.ts';
import { uploadNoticeText } from '../../../platform/attachments/uploadNotice.ts';
import { captureError } from '../../../platform/errorReports.ts';
import { translate } from '../../../platform/messages/activeCatalog.ts';
import type { ImageMarkupFeature } from '../composerFeatures.ts';
import { showComposerNotice } from '../composerRegistry.ts';
import { imageMarkupInstructionsOf, markupSummaryOf } from '../markup/instructions.ts';
import { renderImageMarkup } from '../markup/renderImageMarkup.ts';
import { text } from '../messages.ts';

const FILE_NAME = 'marked-image.png';

/**
 * Draws the marks into a copy of the image, stages it, and has `send` take it along with the instructions. The draft
 * stays in the composer until then, so a failure has nothing to restore.
 */
export async function sendMarkedImage(
  client: Client,
  { store, loadImage }: ImageMarkupFeature,
  slotKey: string,
  send: (marked: { attachment: DraftAttachment; instructions: string }) => void,
): Promise<void> {
  const { marks, target, isSending } = store.read();
  const lines = imageMarkupInstructionsOf(markupSummaryOf(marks));
  if (!target || isSending || lines.length === 0) return;
  const fail = (notice: string | null) => {
    store.failSend();
    showComposerNotice(client, slotKey, notice ?? translate(text.couldNotAttachImage));
  };

  store.beginSend();
  try {
    const image = await loadImage(target);
    if (!image) return fail(null);
    const marked = await renderImageMarkup(image, marks);
    const staged = await client.desktop.stageAttachmentFile({ filename: FILE_NAME, file: marked });
    if (!staged.ok) return fail(uploadNoticeText([{ filename: FILE_NAME, reason: staged.reason }]));
    send({
      attachment: { path: staged.path, name: FILE_NAME, size: marked.size },
      instructions: lines.join('\n'),
    });
    store.finishSend(marks);
  } catch (error) {
    captureError(error, { area: 'composer-image-edit' });
    fail(null);
  }
}
