import type { Client } from '../../../client/client.ts';
import type { DraftAttachment } from '../../../client/send/drafts/composerDraft.ts';
import { uploadNoticeText } from '../../../platform/attachments/uploadNotice.ts';
import { captureError, reportOutcome } from '../../../platform/errorReports.ts';
import { translate } from '../../../platform/messages/activeCatalog.ts';
import type { ImageMarkupFeature } from '../composerFeatures.ts';
import { showComposerNotice } from '../composerRegistry.ts';
import { imageMarkupInstructionsOf, markupSummaryOf } from '../markup/instructions.ts';
import { imageToSend } from '../markup/markupStore.ts';
import { renderImageMarkup } from '../markup/renderImageMarkup.ts';
import { text } from '../messages.ts';

const FILE_NAME = 'marked-image.png';

interface MarkedImageSend {
  /** Asked once the image is there. */
  isWanted(): boolean;
  send(marked: { attachment: DraftAttachment; instructions: string }): void;
}

/**
 * Draws the marks into a copy of the image, stages it, and has `send` take it along with the instructions. The draft
 * stays in the composer until then, so a failure has nothing to restore.
 */
export async function sendMarkedImage(
  client: Client,
  { storeFor, loadImage }: ImageMarkupFeature,
  agentId: string,
  { isWanted, send }: MarkedImageSend,
): Promise<void> {
  const store = storeFor(agentId);
  const marked = imageToSend(store.read());
  if (!marked || store.read().isSending) return;
  const lines = imageMarkupInstructionsOf(markupSummaryOf(marked.marks));
  const account = client.accountScope();
  const fail = (notice: string | null) => {
    store.failSend();
    if (!account.aborted) showComposerNotice(client, agentId, notice ?? translate(text.couldNotAttachImage));
  };

  store.beginSend();
  try {
    const image = await loadImage({ scope: agentId, source: marked.source });
    if (!image) return fail(null);
    const file = await renderImageMarkup(image, marked.marks);
    const staged = await client.desktop.stageAttachmentFile({ filename: FILE_NAME, file });
    if (!staged.ok) return fail(uploadNoticeText([{ filename: FILE_NAME, reason: staged.reason }]));
    if (account.aborted || !isWanted()) {
      reportOutcome('discard-attachment', client.desktop.discardStagedAttachment({ path: staged.path }));
      return store.failSend();
    }
    send({
      attachment: { path: staged.path, name: FILE_NAME, size: file.size },
      instructions: lines.join('\n'),
    });
    store.finishSend(marked);
  } catch (error) {
    captureError(error, { area: 'composer-image-edit' });
    fail(null);
  }
}
