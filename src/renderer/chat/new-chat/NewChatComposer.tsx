import { use, useEffect, useRef } from 'react';
import { useIsRebuildLocked } from '../../client/box/rebuild/useComputerRebuild.ts';
import { useClient } from '../../client/useClient.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { DraftAttachments } from '../composer/DraftAttachments.tsx';
import { ComposerFeaturesContext } from '../composer/composerFeatures.ts';
import { CardPhotoBanner } from '../composer/CardPhotoBanner.tsx';
import { ComposerNotice } from '../composer/ComposerNotices.tsx';
import { composerRegistryOf } from '../composer/composerRegistry.ts';
import { DraftComposer } from '../composer/DraftComposer.tsx';
import { addFiles } from '../composer/intake/addFiles.ts';
import { sendAfterFiles } from '../composer/intake/sendAfterFiles.ts';
import { useSubmitAfterDictation } from '../composer/voice/useSpokenHere.ts';
import { useLiveDraft } from '../composer/useLiveDraft.ts';
import { useMenuOptions } from '../composer/useMenuOptions.ts';
import type { Recipient } from './recipients.ts';

interface NewChatComposerProps {
  /** The Bot that will get the message, where there is one already. */
  agentId: string | null;
  /** Given where there can be several. The same list for as long as the user changes nothing in it. */
  recipients?: readonly Recipient[];
  slotKey: string;
  label: string;
  /** The Bot is being made: the user may write on, and sends once it is there. */
  isStaged: boolean;
  isDragOver: boolean;
  onSubmit(): void;
}

/** A composer for a chat that doesn't exist yet. */
export function NewChatComposer({
  agentId,
  recipients,
  slotKey,
  label,
  isStaged,
  isDragOver,
  onSubmit,
}: NewChatComposerProps) {
  const client = useClient();
  const features = use(ComposerFeaturesContext);
  const isRebuildLocked = useIsRebuildLocked();
  const menus = useMenuOptions(agentId);
  const snapshots = client.drafts.snapshotsFor(slotKey);
  const attachments = useStoreSelector(snapshots, ({ draft }) => draft?.attachments ?? []);
  const liveText = useLiveDraft(slotKey);
  const { fields } = composerRegistryOf(client);
  const addressee = recipients ?? agentId;
  const newest = useRef(addressee);
  useEffect(() => void (newest.current = addressee), [addressee]);
  const atPress = useRef(addressee);
  const readPrompt = () => liveText.get().prompt;
  const submitSpoken = useSubmitAfterDictation(features.dictation, slotKey, readPrompt, () => {
    // The last words and the files may take a while. They are meant for those chosen when the user pressed send.
    const wanted = atPress.current;
    const isStillWanted = () => newest.current === wanted;
    if (isStillWanted()) sendAfterFiles(client, slotKey, () => isStillWanted() && onSubmit());
  });
  const submit = () => {
    atPress.current = addressee;
    submitSpoken();
  };
  return (
    <>
      <ComposerNotice slotKey={slotKey} />
      <CardPhotoBanner {...{ slotKey, attachments }} />
      <DraftComposer
        key={slotKey}
        {...menus}
        {...{ slotKey, label, isDragOver }}
        onSubmit={submit}
        placeholder={label}
        text={liveText}
        hasExtras={attachments.length > 0}
        isSendingPaused={isStaged || isRebuildLocked}
        catchesInput
        holdsInitialFocus={!isStaged}
        dictation={features.dictation}
        onHandle={(handle) => (handle ? fields.set(slotKey, handle) : fields.delete(slotKey))}
        onChange={(content) => client.drafts.setDraftText(slotKey, content)}
        onFiles={(files) =>
          reportOutcome('add-files', addFiles(client, features, { agentId: null, slotKey }, files))
        }
      >
        <DraftAttachments {...{ slotKey, attachments }} />
      </DraftComposer>
    </>
  );
}
