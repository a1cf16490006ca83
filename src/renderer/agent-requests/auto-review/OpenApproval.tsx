import { useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { Approval } from '../../../card-formats/approval.ts';
import { approvalTitle, readSummaryCopy, type SummaryCopy } from '../../../card-formats/approvalCopy.ts';
import { AnswerButton, RequestCard } from '../../chat/answers/RequestCard.tsx';
import { visibleLineOf } from '../../chat/answers/visibleText.ts';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { ApprovalSubject } from './ApprovalSubject.tsx';
import { CommandEditor } from './CommandEditor.tsx';
import { Choice } from './Choice.tsx';
import { ElicitationForm } from './ElicitationForm.tsx';
import { readElicitation } from './elicitation.ts';
import { text } from './messages.ts';
import { offeredRuleOf } from './offeredRule.ts';
import { AutoReviewRuleChangeText } from './RuleChangeText.tsx';
import type { ApprovalAnswer } from './useApprovalAnswer.ts';
import { useApprovalDraft } from './useApprovalDraft.ts';
import { useAreRulesInUse } from './useAreRulesInUse.ts';

interface OpenApprovalProps {
  entryId: string;
  approval: Approval;
  botName: string;
  answer: ApprovalAnswer;
  isStacked: boolean | undefined;
}

function iconOf({ command }: Approval, copy: SummaryCopy | undefined) {
  if (!copy) return command ? 'terminal' : 'shield-check';
  if (copy.kind === 'email_inbox_claim') return 'envelope';
  return copy.kind === 'unrequested_meeting' ? 'video-camera' : 'phone';
}

export function OpenApproval({ entryId, approval, botName, answer, isStacked }: OpenApprovalProps) {
  const texts = useTexts();
  const { say } = texts;
  const { holdEntry } = useTranscriptInteractions();
  const card = useRef<HTMLElement>(null);
  const areRulesInUse = useAreRulesInUse();
  const draft = useApprovalDraft(entryId, approval);
  const [wasTried, setWasTried] = useState(false);
  const [hasOpenedEditor, setHasOpenedEditor] = useState(false);

  const copy = readSummaryCopy(approval.summaryCopy);
  const form = draft.properties && readElicitation(draft.properties, draft.values, texts);
  const editedCommand = draft.command === approval.command ? undefined : draft.command;
  // The rule was worded for the Bot's own command, not for an edited one.
  const rule =
    areRulesInUse !== false && editedCommand === undefined ? offeredRuleOf(approval, texts) : undefined;
  const words = JSON.stringify(rule?.change);
  const isChosen = areRulesInUse && answer.isAlwaysAllowChosen && answer.alwaysAllowedRule === words;
  const chosenRule = isChosen ? rule : undefined;
  const isDisabled = !answer.canAnswer;

  function allow() {
    if (form && form.problems.size > 0) {
      holdEntry?.(entryId, 'unless-pinned');
      flushSync(() => setWasTried(true));
      card.current?.querySelector<HTMLElement>('[aria-invalid="true"]')?.focus();
      return;
    }
    const edits = {
      ...(editedCommand !== undefined && { approvedCommand: editedCommand }),
      ...(form && { mcpElicitationContent: form.content }),
    };
    void answer.answer(
      chosenRule ? { resolution: 'always', rule: chosenRule } : { resolution: 'approved', edits },
    );
  }

  function toggleEditor() {
    holdEntry?.(entryId, 'unless-pinned');
    setHasOpenedEditor(true);
    draft.setCommand(draft.command === undefined ? approval.command : undefined);
  }

  const actions = (
    <>
      <AnswerButton
        answer={answer}
        choice="allow"
        variant="primary"
        runningLabel={say(text.allowing)}
        disabled={editedCommand?.trim() === ''}
        onAnswer={allow}
      >
        {say(chosenRule ? text.alwaysAllow : text.allowOnce)}
      </AnswerButton>
      {approval.command && (
        <Button disabled={isDisabled} onClick={toggleEditor}>
          {say(draft.command === undefined ? text.editCommand : text.undoEdit)}
        </Button>
      )}
      <AnswerButton
        answer={answer}
        choice="deny"
        // Enter leads from one refusal to the next.
        data-step={isStacked ? '' : undefined}
        variant="ghost"
        runningLabel={say(text.denying)}
        onAnswer={() => void answer.answer({ resolution: 'denied' })}
      >
        {say(text.deny)}
      </AnswerButton>
    </>
  );
  const editor =
    draft.command === undefined ? undefined : (
      <CommandEditor
        command={draft.command}
        isDisabled={isDisabled}
        takesFocus={hasOpenedEditor}
        onChange={draft.setCommand}
      />
    );
  return (
    <RequestCard
      ref={card}
      icon={iconOf(approval, copy)}
      title={approvalTitle({ surface: approval.surface, copy, botName }, texts)}
      answer={answer}
      actions={actions}
    >
      <ApprovalSubject {...{ approval, botName, editor }} />
      {draft.properties && (
        <ElicitationForm
          properties={draft.properties}
          values={draft.values}
          problems={wasTried ? form?.problems : undefined}
          isDisabled={isDisabled}
          onChange={draft.setValue}
        />
      )}
      {rule && (
        <Choice
          checked={chosenRule !== undefined}
          disabled={isDisabled || !areRulesInUse}
          aria-busy={areRulesInUse === undefined || undefined}
          onCheckedChange={(isOn) => (isOn ? answer.chooseAlwaysAllow(words) : answer.forgetAlwaysAllow())}
        >
          {say(text.alwaysAllowChoice)}
          <small>
            <AutoReviewRuleChangeText change={rule.change} isHighlighted />
          </small>
          {rule.change.replaces && (
            <small>{say(text.replacesRule, { rule: visibleLineOf(rule.change.replaces) })}</small>
          )}
        </Choice>
      )}
    </RequestCard>
  );
}
