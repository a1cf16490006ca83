import { useAction } from '../../client/actions/useAction.ts';
import { composerPlaceOf, slotKeyOf } from '../../client/send/drafts/slotKeys.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitBannerButton } from '../../platform/app-kit/banner/BannerFrame.tsx';
import { confirmDialog } from '../../platform/app-kit/dialog/ask.ts';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { blockedMessageText } from './blockedMessageText.ts';
import { text } from './messages.ts';
import type { ConversationAction } from './tray.ts';
import type { TrayButton } from './trayActions.ts';

type ActionKind = ConversationAction['kind'];

export interface ConversationButtonProps extends Pick<TrayButton, 'label' | 'emphasis'> {
  agentId: string;
  sessionId: string;
  /** The tray's other button is at work. */
  isHeld: boolean;
  onConversationAction: (action: ActionKind | null) => void;
  onDismiss: () => void;
}

export function StartFreshButton(props: ConversationButtonProps) {
  const { agentId, sessionId, onConversationAction, onDismiss } = props;
  const say = useTranslate();
  const { source, accountScope } = useClient();
  const startFresh = async () => {
    const account = accountScope();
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
    await source.startFreshConversation({ id: agentId, sessionId });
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
  const rollBack = async () => {
    onConversationAction('roll-back');
    const accountSlot = client.accountSlot.get();
    const prompt = blockedMessageText(
      client.transcript.snapshotsFor(agentId, { sessionId }).get().entries,
      fromSeq,
    );
    await client.source.rollBackConversation({ id: agentId, sessionId });
    // Closes the tray first, since a second press would roll back one more message.
    onDismiss();
    if (prompt === '' || accountSlot === null) return;
    const slotKey = slotKeyOf(composerPlaceOf(agentId, sessionId));
    await client.drafts.giveBack({ accountSlot, slotKey }, { prompt, attachments: [] });
    onEditBlockedMessage(agentId);
  };
  return <ConversationButton {...props} kind="roll-back" work={rollBack} />;
}

function ConversationButton(
  props: ConversationButtonProps & { kind: ActionKind; work: () => Promise<void> },
) {
  const { kind, work, label, emphasis, isHeld, onConversationAction } = props;
  const say = useTranslate();
  const { dispatch, isPending, failure } = useAction(() => work().finally(() => onConversationAction(null)));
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
