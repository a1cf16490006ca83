import { useEffect, useEffectEvent, useLayoutEffect } from 'react';
import { isEmptyDraft } from '../../client/send/drafts/composerDraft.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitNotice } from '../../platform/app-kit/banner/KitNotice.tsx';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore, useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { composerRegistryOf, showComposerNotice } from './composerRegistry.ts';
import { placeRecovery, prependRecovery } from './intake/recoveries.ts';
import { text } from './messages.ts';

/** Why files weren't attached. */
export function ComposerNotice({ slotKey }: { slotKey: string }) {
  const say = useTranslate();
  const client = useClient();
  const notice = useStore(composerRegistryOf(client).notices).get(slotKey);
  if (notice === undefined) return null;
  return (
    <KitNotice
      role="alert"
      sentiment="warning"
      title={notice}
      dismiss={{ kind: 'close', label: say(text.close) }}
      onDismiss={() => showComposerNotice(client, slotKey, null)}
    />
  );
}

/**
 * A prompt that came back goes into the composer if that is free by then, or when the chat is opened. Otherwise it is
 * offered here, and stays here even when the composer is free again, between two prompts or after a look at another
 * chat: if it went in then, the next prompt would begin with it.
 */
export function WaitingRecovery({ agentId, slotKey }: { agentId: string; slotKey: string }) {
  const say = useTranslate();
  const client = useClient();
  const { drafts, sendJournal } = client;
  const { recovery, isFree } = useStoreSelector(drafts.snapshotsFor(slotKey), ({ draft, recovery }) => ({
    recovery,
    isFree: recovery !== null && (draft === null || isEmptyDraft(draft)),
  }));
  const refusals = useStore(sendJournal.refusals);
  const { offeredRecoveries } = composerRegistryOf(client);

  const takeUp = useEffectEvent(() => {
    if (recovery && isFree)
      placeRecovery(client, { agentId, parkedSlotKey: slotKey, draft: recovery }, slotKey);
  });
  // Each key pressed in another window makes `recovery` a new object.
  const isWaiting = recovery !== null;
  useLayoutEffect(() => {
    if (!isWaiting) return void offeredRecoveries.delete(slotKey);
    if (!offeredRecoveries.has(slotKey)) takeUp();
    offeredRecoveries.add(slotKey);
  }, [slotKey, isWaiting, offeredRecoveries]);
  useEffect(() => {
    for (const { returned } of refusals) {
      if (!returned || returned.parkedSlotKey === slotKey) continue;
      const { draft, recovery: parked } = drafts.snapshotsFor(returned.parkedSlotKey).get();
      if (draft ?? parked) placeRecovery(client, returned, slotKey);
    }
  }, [client, drafts, slotKey, refusals]);
  if (!recovery) return null;

  return (
    <KitNotice
      role="status"
      title={say(text.recoveryWaits)}
      body={
        <KitText as="div" level="body2" color="secondary" dir="auto" truncate>
          {recovery.prompt.slice(0, 200) || recovery.attachments.map(({ name }) => name).join(', ')}
        </KitText>
      }
      actions={
        <>
          <Button size="sm" variant="secondary" onClick={() => prependRecovery(client, slotKey)}>
            {say(text.addRecovery)}
          </Button>
          <Button size="sm" variant="ghost" onClick={() => drafts.clearRecovery(slotKey)}>
            {say(text.discardRecovery)}
          </Button>
        </>
      }
    />
  );
}
