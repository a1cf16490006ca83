import { type ComposerDraft, contentOf, joinDrafts } from '../../../client/send/drafts/composerDraft.ts';
import { agentIdOfSlot } from '../../../client/send/drafts/slotKeys.ts';
import { type ComposerClient, composerRegistryOf } from '../composerRegistry.ts';
import { draftOf, isVacant, withPresencePaused } from './fillComposer.ts';

/** A prompt that the send journal has given back. */
export interface RecoveryNotice {
  agentId: string;
  parkedSlotKey: string;
  draft: ComposerDraft;
}

const forgetFiller = (client: ComposerClient, slotKey: string) =>
  composerRegistryOf(client).onSent.delete(agentIdOfSlot(slotKey) ?? slotKey);

/** For a prompt that was sent from elsewhere. It never takes the place of what the user is writing. */
export function handBackPrompt(client: ComposerClient, slotKey: string, unsent: ComposerDraft): void {
  const isShown = composerRegistryOf(client).fields.has(slotKey);
  if (!isShown || !isVacant(draftOf(client, slotKey))) return client.drafts.recoverDraft(slotKey, unsent);
  forgetFiller(client, slotKey);
  withPresencePaused(client, () => client.drafts.setDraft(slotKey, unsent));
}

/** A task's or a thread's composer can be opened again. A fork that was never made has none to come back to. */
function decideRecovery(
  { agentId, parkedSlotKey, draft }: RecoveryNotice,
  composer: { slotKey: string; isEmpty: boolean },
): 'leave-parked' | 'move-to-main' | 'show-in-place' {
  if (!composer.isEmpty) return 'leave-parked';
  if (composer.slotKey === parkedSlotKey) return 'show-in-place';
  return composer.slotKey === agentId && draft.isFork ? 'move-to-main' : 'leave-parked';
}

export function placeRecovery(client: ComposerClient, notice: RecoveryNotice, slotKey: string): void {
  const { drafts } = client;
  const { parkedSlotKey, draft } = notice;
  const isParkedDraft = drafts.identifyDraft({ agentId: slotKey, draft }) !== null;
  const decision = decideRecovery(notice, {
    slotKey,
    isEmpty: isParkedDraft || isVacant(draftOf(client, slotKey)),
  });
  if (decision === 'leave-parked') return;
  forgetFiller(client, slotKey);
  if (decision === 'show-in-place') return withPresencePaused(client, () => drafts.takeUpRecovery(slotKey));

  // First the new home, so that a crash in between leaves the text twice rather than nowhere.
  withPresencePaused(client, () => drafts.setDraft(slotKey, contentOf(draft)));
  const parked = drafts.identifyDraft({ agentId: parkedSlotKey, draft });
  if (parked) drafts.clearDraftIfCurrent(parked);
  drafts.clearRecovery(parkedSlotKey);
}

/** Puts the waiting prompt before the one being written, if there is one. */
export function prependRecovery(client: ComposerClient, slotKey: string): void {
  const { recovery } = client.drafts.snapshotsFor(slotKey).get();
  if (!recovery) return;
  forgetFiller(client, slotKey);
  if (isVacant(draftOf(client, slotKey))) return client.drafts.takeUpRecovery(slotKey);
  client.drafts.setDraft(slotKey, joinDrafts(recovery, draftOf(client, slotKey)));
  client.drafts.clearRecovery(slotKey);
}
