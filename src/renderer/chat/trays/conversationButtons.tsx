import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { onAbort } from '../../../foundation/timing/abort.ts';
import { useAction } from '../../client/actions/useAction.ts';
import { useLastingCell } from '../../client/actions/useLastingCell.ts';
import type { Client } from '../../client/client.ts';
import { withLostWriteCheck } from '../../client/reads/withLostWriteCheck.ts';
import { composerPlaceOf, slotKeyOf } from '../../client/send/drafts/slotKeys.ts';
import { entriesFrom } from '../../client/transcript/placeEvent.ts';
import type { ThreadId } from '../../client/transcript/transcriptKey.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitBannerButton } from '../../platform/app-kit/banner/BannerFrame.tsx';
import { confirmDialog } from '../../platform/app-kit/dialog/ask.ts';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { blockedEntries, blockedMessageText } from './blockedMessageText.ts';
import { text } from './messages.ts';
import type { ConversationAction } from './tray.ts';
import type { TrayButton } from './trayActions.ts';

type ActionKind = ConversationAction['kind'];

/** Enough to see whether a removal has worked: it takes the end of the conversation, or all of it. */
const LOOKED_AT_ENTRIES = 50;

export interface ConversationButtonProps extends Pick<TrayButton, 'label' | 'emphasis'> {
  agentId: string;
  sessionId: string;
  /** The tray's other button is at work. */
  isHeld: boolean;
  /** This button is at work, maybe since before the user looked elsewhere. */
  isRunning: boolean;
  onConversationAction: (action: ActionKind | null) => void;
  onDismiss: () => void;
}

export function StartFreshButton(props: ConversationButtonProps) {
  const { agentId, sessionId, onConversationAction, onDismiss } = props;
  const say = useTranslate();
  const client = useClient();
  const startFresh = async () => {
    const account = client.accountScope();
    const isConfirmed = await confirmDialog({
      title: say(text.startFreshTitle),
      description: say(text.startFreshDescription),
      confirmLabel: say(text.reset),
      cancelLabel: say(text.cancel),
      destructive: true,
      initialFocus: 'cancel',
    });
    if (!isConfirmed || account.aborted) return;
    onConversationAction('start-fresh');
    const { entries } = client.transcript.conversationFor(agentId, { sessionId }).get();
    const write = client.source.startFreshConversation({ id: agentId, sessionId });
    await takeAway(client, { agentId, sessionId }, entries, write);
    onDismiss();
  };
  return <ConversationButton {...props} kind="start-fresh" work={startFresh} />;
}

export interface RollBackButtonProps extends ConversationButtonProps {
  fromSeq?: number;
  /** The message is back in the conversation's composer, or waits there behind another draft. */
  onEditBlockedMessage: (agentId: string) => void;
}

export function RollBackButton({ fromSeq, onEditBlockedMessage, ...props }: RollBackButtonProps) {
  const { agentId, sessionId, onConversationAction, onDismiss } = props;
  const client = useClient();
  /**
   * The text of the blocked message. It outlasts a failure and a look elsewhere, since the message itself may be gone
   * by then.
   */
  const words = useLastingCell(`blocked-message:${agentId}:${sessionId}:${fromSeq}`, '');
  const rollBack = async () => {
    onConversationAction('roll-back');
    const accountSlot = client.accountSlot.get();
    const slotKey = slotKeyOf(composerPlaceOf(agentId, sessionId));
    const giveBack = async () => {
      const prompt = words.get();
      if (prompt === '' || accountSlot === null) return false;
      await client.drafts.giveBack({ accountSlot, slotKey }, { prompt, attachments: [] });
      words.set('');
      return true;
    };
    const { entries, loadState } = client.transcript.snapshotsFor(agentId, { sessionId }).get();
    const blocked = blockedEntries(entries, fromSeq);
    // One more roll-back would take the message before it.
    const isGone = fromSeq !== undefined && loadState === 'ready' && blocked.length === 0;
    if (!isGone) {
      words.set(blockedMessageText(blocked));
      const write = client.source.rollBackConversation({ id: agentId, sessionId });
      // Once the account has left, nobody hears the answer, and the message may be gone.
      const leaving = onAbort(client.accountScope(), () => void giveBack());
      await takeAway(client, { agentId, sessionId }, blocked, write).finally(leaving.dispose);
    }
    // Closes the tray first, since a second press would roll back one more message.
    onDismiss();
    if (await giveBack()) onEditBlockedMessage(agentId);
  };
  return <ConversationButton {...props} kind="roll-back" work={rollBack} />;
}

/** If these entries are gone, a write whose answer was lost has worked all the same. */
async function takeAway(
  { source, sendJournal, accountScope }: Client,
  { agentId, sessionId }: ThreadId,
  entries: readonly TranscriptEntry[],
  write: Promise<null>,
): Promise<void> {
  const ids = new Set(entries.flatMap(({ id, seq }) => (seq === undefined ? [] : id)));
  const removal = withLostWriteCheck<readonly TranscriptEntry[]>(
    write.then(() => []),
    async () => {
      const newest = { id: agentId, sessionId, limit: LOOKED_AT_ENTRIES };
      return entriesFrom((await source.getAgentTranscriptTail(newest)).entries);
    },
    (left) => ids.size > 0 && !left.some(({ id }) => ids.has(id)),
    accountScope(),
  );
  sendJournal.holdWhile(agentId, removal);
  await removal;
}

function ConversationButton(
  props: ConversationButtonProps & { kind: ActionKind; work: () => Promise<void> },
) {
  const { kind, work, label, emphasis, isHeld, onConversationAction } = props;
  const say = useTranslate();
  const { dispatch, failure, ...action } = useAction(() => work().finally(() => onConversationAction(null)));
  const isPending = action.isPending || props.isRunning;
  return (
    <>
      <KitBannerButton
        kind={emphasis}
        data-tamb-tray-action={kind}
        disabled={isHeld}
        isPending={isPending}
        onClick={() => !isPending && dispatch()}
      >
        {label}
      </KitBannerButton>
      {failure !== null && (
        <KitText level="label" color="red">
          {say(text.wentWrong)}
        </KitText>
      )}
    </>
  );
}
