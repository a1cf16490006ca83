import { type ReactNode, useEffect, useId } from 'react';
import { useAction } from '../../client/actions/useAction.ts';
import { pickPersonalBotTarget } from '../../client/roster/personalBot.ts';
import { sendPromptWithEffects } from '../../client/send/sendPrompt.ts';
import { useClient } from '../../client/useClient.tsx';
import { CopyTextButton } from '../../platform/app-kit/buttons/copyButtons.tsx';
import { KitDialogAction, KitDialogActions } from '../../platform/app-kit/dialog/actions.tsx';
import {
  KitDialog,
  KitDialogBody,
  KitDialogClose,
  KitDialogDescription,
  KitDialogHeader,
  KitDialogTitle,
} from '../../platform/app-kit/dialog/KitDialog.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { useSettingsPresentation } from '../../settings-rows/presentation.tsx';
import './importMemory.css';
import { text } from './messages.ts';

interface ImportMemoryDialogProps {
  /** What was pasted. It outlives the dialog, so that a slip of the hand costs nothing. */
  answer: string;
  onAnswerChange(answer: string): void;
  onClose(): void;
}

/** Hands the user's own Bot what another assistant knows of them. */
export function ImportMemoryDialog({ answer, onAnswerChange, onClose }: ImportMemoryDialogProps) {
  const say = useTranslate();
  const client = useClient();
  const { close: closeSettings } = useSettingsPresentation();
  const requestId = useId();
  const answerId = useId();
  const { agents } = useStore(client.roster.snapshots);
  const main = useStore(client.mainAgent.snapshots);
  useEffect(() => client.mainAgent.load(), [client]);
  const target = pickPersonalBotTarget({
    agents: agents.rows,
    mainAgentId: main.kind === 'known' ? main.agentId : null,
    selectedAgentId: client.selection.readCurrentAgentId(),
    fallback: 'most-recent-bot',
  });
  const importing = useAction(async (agentId: string) => {
    const account = client.accountScope();
    const report = client.reports.reportMemoryImportAction;
    try {
      const prompt = `${say(text.prompt)}:\n\n${answer.trim()}`;
      await sendPromptWithEffects(client, { agentId, prompt, conversationNamePrompt: say(text.prompt) });
    } catch (error) {
      report({ action: 'failed' });
      throw error;
    }
    report({ action: 'completed' });
    if (account.aborted) return;
    onAnswerChange('');
    onClose();
    client.selection.select(agentId, { sessionId: '' });
    closeSettings();
  });
  const dismiss = () => {
    client.reports.reportMemoryImportAction({ action: 'dismissed' });
    onClose();
  };
  const problem = target ? importing.failure !== null && say(text.notSent) : say(text.noBot);
  return (
    <KitDialog
      open
      variant="form"
      disablePointerDismissal
      isDismissable={!importing.isPending}
      onClose={dismiss}
    >
      <KitDialogHeader>
        <KitDialogTitle>{say(text.title)}</KitDialogTitle>
        <KitDialogDescription size="md" color="secondary">
          {say(text.detail)}
        </KitDialogDescription>
        <KitDialogClose disabled={importing.isPending} />
      </KitDialogHeader>
      <KitDialogBody>
        <ImportStepLabel number={1} label={say(text.ask)} htmlFor={requestId}>
          <div className="tamb-import-step__request">
            <output id={requestId}>{say(text.request)}</output>
            <CopyTextButton text={say(text.request)} label={say(text.copy)} />
          </div>
        </ImportStepLabel>
        <ImportStepLabel number={2} label={say(text.paste)} htmlFor={answerId}>
          <textarea
            id={answerId}
            className="tamb-kit-input"
            rows={6}
            placeholder={say(text.placeholder)}
            value={answer}
            readOnly={importing.isPending}
            onChange={({ target: field }) => onAnswerChange(field.value)}
          />
        </ImportStepLabel>
        {problem && (
          <KitText as="p" color={target ? 'red' : 'secondary'} role="alert">
            {problem}
          </KitText>
        )}
      </KitDialogBody>
      <KitDialogActions>
        <KitDialogAction variant="ghost" disabled={importing.isPending} onClick={dismiss}>
          {say(text.cancel)}
        </KitDialogAction>
        <KitDialogAction
          variant="primary"
          isPending={importing.isPending}
          disabled={!target || answer.trim() === ''}
          onClick={() => target && importing.dispatch(target.id)}
        >
          {say(text.import)}
        </KitDialogAction>
      </KitDialogActions>
    </KitDialog>
  );
}

interface ImportStepLabelProps {
  number: number;
  label: string;
  /** The id of the control that the label names. */
  htmlFor: string;
  children: ReactNode;
}

const ImportStepLabel = ({ number, label, htmlFor, children }: ImportStepLabelProps) => (
  <div className="tamb-import-step">
    <KitText level="caption" weight="medium" color="tertiary" aria-hidden>
      {number}
    </KitText>
    <KitText as="label" htmlFor={htmlFor} level="body2" weight="medium">
      {label}
    </KitText>
    {children}
  </div>
);
