import { useId, useState } from 'react';
import { useAuthState } from '../../client/account/useAuth.ts';
import { useFeedbackDialog } from '../../client/account/useFeedbackDialog.ts';
import { useAction } from '../../client/actions/useAction.ts';
import { useShowToast } from '../../client/notices/Toasts.tsx';
import { useAgentRow } from '../../client/roster/useAgentRow.ts';
import { useAgentLabel } from '../../client/selection/useAgentLabel.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitDialogAction, KitDialogActions } from '../../platform/app-kit/dialog/actions.tsx';
import {
  KitDialog,
  KitDialogBody,
  KitDialogClose,
  KitDialogHeader,
  KitDialogTitle,
} from '../../platform/app-kit/dialog/KitDialog.tsx';
import { KitField } from '../../platform/app-kit/fields/KitField.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Checkbox } from '../../platform/ui-kit/choices/Checkbox.tsx';
import './feedbackDialog.css';
import { text } from './messages.ts';

const LONGEST_MESSAGE = 10_000;

interface FeedbackDialogProps {
  message: string;
  onMessageChange(message: string): void;
}

/** Takes the user's feedback on the app. They choose what goes along with it. */
export function FeedbackDialog({ message, onMessageChange }: FeedbackDialogProps) {
  const say = useTranslate();
  const { selection } = useClient();
  const { defaultIncludeConversationId: isPrivacyModeOff, close, submit } = useFeedbackDialog();
  const showToast = useShowToast();
  const { status } = useAuthState();
  const email = status.kind === 'logged-in' ? status.email : undefined;
  // The chat that was open when the user began to write.
  const [agentId] = useState(selection.readCurrentAgentId);
  const { name } = useAgentLabel(useAgentRow(agentId ?? ''));
  const [chosenChat, setChosenChat] = useState<boolean | null>(null);
  const [includeDiagnostics, setIncludeDiagnostics] = useState(false);
  const [wantsResponse, setWantsResponse] = useState(false);
  const [hasFailed, setHasFailed] = useState(false);
  const includeChat = agentId !== null && (chosenChat ?? isPrivacyModeOff);

  const sending = useAction(async () => {
    setHasFailed(false);
    const answer = await submit({
      kind: 'general',
      message: message.trim(),
      includeDiagnostics,
      wantsResponse,
      ...(includeChat && { conversationId: agentId }),
    });
    if (!answer.ok) return setHasFailed(true);
    onMessageChange('');
    close();
    showToast({ kind: 'success', text: say(text.sent) });
  });

  return (
    <KitDialog
      open
      variant="form"
      className="tamb-feedback"
      disablePointerDismissal
      isDismissable={!sending.isPending}
      onClose={close}
    >
      <KitDialogHeader>
        <KitDialogTitle>{say(text.title)}</KitDialogTitle>
        <KitDialogClose disabled={sending.isPending} />
      </KitDialogHeader>
      <KitDialogBody>
        <KitField label={say(text.question)}>
          {(control) => (
            <textarea
              {...control}
              className="tamb-kit-input"
              dir="auto"
              rows={4}
              maxLength={LONGEST_MESSAGE}
              placeholder={say(text.placeholder)}
              value={message}
              readOnly={sending.isPending}
              onChange={({ target }) => onMessageChange(target.value)}
            />
          )}
        </KitField>
        <div className="tamb-feedback__choices">
          {agentId !== null && (
            <Choice
              isChosen={includeChat}
              onChoose={setChosenChat}
              label={say(text.includeChat)}
              detail={isPrivacyModeOff ? say(text.chatDetail, { name }) : say(text.chatPrivate)}
            />
          )}
          <Choice
            isChosen={includeDiagnostics}
            onChoose={setIncludeDiagnostics}
            label={say(text.includeDiagnostics)}
            detail={say(text.diagnosticsDetail)}
          />
          <Choice
            isChosen={wantsResponse}
            onChoose={setWantsResponse}
            label={say(text.wantsAnswer)}
            detail={email && say(text.answerDetail, { email })}
          />
        </div>
        {hasFailed && (
          <KitText as="p" color="red" role="alert">
            {say(text.notSent)}
          </KitText>
        )}
      </KitDialogBody>
      <KitDialogActions>
        <KitDialogAction variant="ghost" disabled={sending.isPending} onClick={close}>
          {say(text.cancel)}
        </KitDialogAction>
        <KitDialogAction
          variant="primary"
          isPending={sending.isPending}
          disabled={message.trim() === ''}
          onClick={() => sending.dispatch()}
        >
          {say(hasFailed ? text.tryAgain : text.send)}
        </KitDialogAction>
      </KitDialogActions>
    </KitDialog>
  );
}

interface ChoiceProps {
  isChosen: boolean;
  onChoose(isChosen: boolean): void;
  label: string;
  detail: string | undefined;
}

function Choice({ isChosen, onChoose, label, detail }: ChoiceProps) {
  const id = useId();
  return (
    <label className="tamb-feedback__choice">
      <Checkbox
        checked={isChosen}
        aria-labelledby={`${id}-label`}
        aria-describedby={detail === undefined ? undefined : `${id}-detail`}
        onCheckedChange={onChoose}
      />
      <span>
        <KitText id={`${id}-label`}>{label}</KitText>
        {detail !== undefined && (
          <KitText id={`${id}-detail`} level="label" color="tertiary">
            {detail}
          </KitText>
        )}
      </span>
    </label>
  );
}
