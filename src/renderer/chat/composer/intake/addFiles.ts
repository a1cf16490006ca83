import { attachmentLimitsFor } from '../../../../foundation/model/files/attachmentLimits.ts';
import { fileKindOf } from '../../../../foundation/model/files/fileKinds.ts';
import type { Client } from '../../../client/client.ts';
import { isServerHosted } from '../../../client/roster/agentRow.ts';
import type { DraftAttachment } from '../../../client/send/drafts/composerDraft.ts';
import { placeOfLanded } from '../../../platform/attachments/stageIntoTurn.ts';
import { planStagedUploads } from '../../../platform/attachments/stagingPlan.ts';
import { fileNameOf, stageUploads } from '../../../platform/attachments/stageUploads.ts';
import { overflowNoticeText } from '../../../platform/attachments/uploadNotice.ts';
import { reportOutcome } from '../../../platform/errorReports.ts';
import type { ComposerFeatures } from '../composerFeatures.ts';
import { type ComposerClient, showComposerNotice } from '../composerRegistry.ts';
import { draftOf } from './fillComposer.ts';
import { recentUserPromptsOf } from './recentUserPrompts.ts';

export interface FileDestination {
  /** Null for a chat that doesn't exist yet. */
  agentId: string | null;
  slotKey: string;
}

export function changeAttachments(
  client: ComposerClient,
  slotKey: string,
  change: (attachments: readonly DraftAttachment[]) => readonly DraftAttachment[],
): void {
  const draft = draftOf(client, slotKey);
  client.drafts.setDraftContent(slotKey, { ...draft, attachments: change(draft.attachments) });
}

export function removeAttachment(client: Client, slotKey: string, path: string): void {
  changeAttachments(client, slotKey, (all) => all.filter((attachment) => attachment.path !== path));
  client.cardPhotos.unflagCardPhotos([path]);
  reportOutcome('discard-attachment', client.desktop.discardStagedAttachment({ path }));
}

/** Lets the host describe an image while the user is still writing. The send doesn't depend on it. */
function precaption(client: Client, { agentId, slotKey }: FileDestination, path: string): void {
  if (agentId === null) return;
  const priorUserMessages = recentUserPromptsOf(client.transcript.snapshotsFor(agentId).get().entries);
  const draftText = draftOf(client, slotKey).prompt;
  client.desktop.precaptionStagedAttachment({ path, agentId, draftText, priorUserMessages }).catch(() => {});
}

/** Gives the upload a head start. Should the message go to another conversation, the send uploads it anew. */
function preupload(client: Client, { agentId }: FileDestination, { path, name }: DraftAttachment): void {
  if (agentId === null) return;
  reportOutcome(
    'preupload-attachment',
    client.desktop.preuploadStagedAttachment({ agentId, path, filename: name }),
  );
}

/** Stages dropped, picked or pasted files. Each joins the draft as it lands, wherever the user is by then. */
export async function addFiles(
  client: Client,
  features: ComposerFeatures,
  destination: FileDestination,
  files: readonly File[],
): Promise<void> {
  const { agentId, slotKey } = destination;
  if (files.length === 0) return;
  const account = client.accountScope();
  if (agentId !== null)
    reportOutcome('client-presence', client.desktop.signalBoxIntent({ agentId, intent: 'upload_start' }));
  const cardPhotos = await features.screenCardPhotos?.(files);

  const storeUploads = agentId !== null && isServerHosted(client.roster.agentNow(agentId));
  const plan = planStagedUploads({
    candidates: files.map((file) => ({ file, name: fileNameOf(file), sizeBytes: file.size })),
    staged: draftOf(client, slotKey).attachments.map(({ name, size = 0 }) => ({ name, sizeBytes: size })),
    storeUploads,
  });
  const overflow = overflowNoticeText(plan);
  showComposerNotice(client, slotKey, overflow);

  const { flagCardPhoto, flaggedCardPhotos } = client.cardPhotos;
  const [names, sizes] = [new Map<string, string>(), new Map<string, number>()];
  const { notice } = await stageUploads({
    files: plan.accepted.map(({ file }) => file),
    limits: attachmentLimitsFor(storeUploads),
    memory: { rememberName: names.set.bind(names), rememberSize: sizes.set.bind(sizes) },
    async stage(name, file) {
      const result = await client.desktop.stageAttachmentFile({ filename: name, file });
      if (result.ok && cardPhotos?.has(file) && !account.aborted) flagCardPhoto(result.path, file);
      return result;
    },
    onLanded(landing) {
      if (account.aborted) return;
      const { path } = landing;
      const landed = { path, name: names.get(path) ?? path, size: sizes.get(path) };
      changeAttachments(client, slotKey, (all) => all.toSpliced(placeOfLanded(all, landing), 0, landed));
      // Photos of payment cards aren't uploaded before the user sends them.
      if (flaggedCardPhotos.get().has(path)) return;
      preupload(client, destination, landed);
      if (fileKindOf(landed.name) === 'image') precaption(client, destination, path);
    },
  });
  if (notice && !account.aborted)
    showComposerNotice(client, slotKey, overflow ? `${overflow} ${notice}` : notice);
}
