import { joinPhrasePieces } from '../../../../foundation/messages/joinPhrasePieces.ts';
import { attachmentLimitsFor } from '../../../../foundation/model/files/attachmentLimits.ts';
import { fileKindOf } from '../../../../foundation/model/files/fileKinds.ts';
import type { Client } from '../../../client/client.ts';
import { isServerHosted } from '../../../client/roster/agentRow.ts';
import type { DraftAttachment } from '../../../client/send/drafts/composerDraft.ts';
import { texts } from '../../../platform/messages/activeCatalog.ts';
import { insertionIndexOf } from '../../../platform/attachments/stageIntoTurn.ts';
import { planStagedUploads } from '../../../platform/attachments/stagingPlan.ts';
import { fileNameOf, stageUploads } from '../../../platform/attachments/stageUploads.ts';
import { overflowNoticeText } from '../../../platform/attachments/uploadNotice.ts';
import { reportOutcome } from '../../../platform/errorReports.ts';
import type { ComposerFeatures } from '../composerFeatures.ts';
import { type ComposerClient, composerRegistryOf, showComposerNotice } from '../composerRegistry.ts';
import { draftOf } from './fillComposer.ts';
import { recentUserPromptsOf } from './recentUserPrompts.ts';

export interface FileDestination {
  /** Null for a chat that doesn't exist yet. */
  agentId: string | null;
  /** Empty for the Bot's main chat. */
  sessionId?: string;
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
function precaption(client: Client, destination: FileDestination, path: string): void {
  const { agentId, sessionId, slotKey } = destination;
  if (agentId === null) return;
  const transcript = client.transcript.snapshotsFor(agentId, sessionId ? { sessionId } : {}).get();
  const priorUserMessages = recentUserPromptsOf(transcript.entries);
  const draftText = draftOf(client, slotKey).prompt;
  client.desktop.precaptionStagedAttachment({ path, agentId, draftText, priorUserMessages }).catch(() => {});
}

/** Gives the upload a head start. Should the message go to another conversation, the send uploads it anew. */
function preupload(client: Client, destination: FileDestination, { path, name }: DraftAttachment): void {
  const { agentId, sessionId } = destination;
  if (agentId === null) return;
  const file = { agentId, ...(sessionId && { sessionId }), path, filename: name };
  reportOutcome('preupload-attachment', client.desktop.preuploadStagedAttachment(file));
}

/** Stages dropped, picked or pasted files. Each joins the draft as it lands, wherever the user is by then. */
export async function addFiles(
  client: Client,
  features: ComposerFeatures,
  destination: FileDestination,
  files: readonly File[],
): Promise<void> {
  if (files.length === 0) return;
  const own = takeIn(client, features, destination, files);
  noteIntake(client, destination.slotKey, own);
  await own;
}

/** What is sent in this composer waits for these files, too. `intake` tells whether all of them have come. */
export function noteIntake(client: ComposerClient, slotKey: string, intake: Promise<boolean>): void {
  const { intakes } = composerRegistryOf(client);
  const all = Promise.all([intakes.get(slotKey) ?? true, intake])
    .then((haveCome) => haveCome.every(Boolean))
    .catch(() => false)
    .finally(() => intakes.get(slotKey) === all && intakes.delete(slotKey));
  intakes.set(slotKey, all);
}

/** Whether all of them have come. */
async function takeIn(
  client: Client,
  features: ComposerFeatures,
  destination: FileDestination,
  files: readonly File[],
): Promise<boolean> {
  const { agentId, slotKey } = destination;
  const account = client.accountScope();
  if (agentId !== null)
    reportOutcome('client-presence', client.desktop.signalBoxIntent({ agentId, intent: 'upload_start' }));
  const cardPhotos = await features.screenCardPhotos?.(files);
  if (account.aborted) return false;

  const { arriving, refusedAtMs } = composerRegistryOf(client);
  refusedAtMs.delete(slotKey);
  const onTheirWay = arriving.get(slotKey) ?? new Set();
  arriving.set(slotKey, onTheirWay);
  const storeUploads = agentId !== null && isServerHosted(client.roster.agentNow(agentId));
  const landed = draftOf(client, slotKey).attachments.map(({ name, size = 0 }) => ({
    name,
    sizeBytes: size,
  }));
  const plan = planStagedUploads({
    candidates: files.map((file) => ({ file, name: fileNameOf(file), sizeBytes: file.size })),
    staged: [...landed, ...onTheirWay],
    storeUploads,
  });
  const overflow = overflowNoticeText(plan);
  showComposerNotice(client, slotKey, overflow);

  const { flagCardPhoto, flaggedCardPhotos } = client.cardPhotos;
  const [names, sizes] = [new Map<string, string>(), new Map<string, number>()];
  for (const file of plan.accepted) onTheirWay.add(file);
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
      const attachment = { path, name: names.get(path) ?? path, size: sizes.get(path) };
      // If two files have the same name and size, either will do.
      const arrived = plan.accepted.find(
        (file) => onTheirWay.has(file) && file.name === attachment.name && file.sizeBytes === attachment.size,
      );
      if (arrived) onTheirWay.delete(arrived);
      changeAttachments(client, slotKey, (all) =>
        all.toSpliced(insertionIndexOf(all, landing), 0, attachment),
      );
      // Photos of payment cards aren't uploaded before the user sends them.
      if (flaggedCardPhotos.get().has(path)) return;
      preupload(client, destination, attachment);
      if (fileKindOf(attachment.name) === 'image') precaption(client, destination, path);
    },
  }).finally(() => {
    for (const file of plan.accepted) onTheirWay.delete(file);
  });
  if (notice && !account.aborted)
    showComposerNotice(client, slotKey, joinPhrasePieces(texts.get().locale, [overflow, notice]));
  const haveCome = !overflow && !notice;
  if (!haveCome) refusedAtMs.set(slotKey, performance.now());
  return haveCome;
}
