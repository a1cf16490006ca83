import { useState } from 'react';
import type { Approval } from '../../../card-formats/approval.ts';
import { isKnownSurface } from '../../../card-formats/approvalCopy.ts';
import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import {
  type BotTemplateDraft,
  commandOfDraft,
  parseBotTemplateRecord,
} from '../../../foundation/model/bots/botTemplate.ts';
import { type AnswerPlan, outcomeOfCall } from '../../chat/answers/answerEntry.ts';
import { AnswerButton, RequestCard, RequestText } from '../../chat/answers/RequestCard.tsx';
import type { SettledOutcome } from '../../chat/answers/SettledLine.tsx';
import { useAnswer } from '../../chat/answers/useAnswer.ts';
import { visibleLineOf } from '../../chat/answers/visibleText.ts';
import { useTypedForm } from '../../client/answers/useTypedForm.ts';
import { TEMPLATES_AREA } from '../../client/templates/templateReads.ts';
import { useClient } from '../../client/useClient.tsx';
import { lazyModule } from '../../platform/lazyModule.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

const DraftDialog = lazyModule(() => import('./draft/BotTemplateDraftDialog.tsx')).component(
  (module) => module.BotTemplateDraftDialog,
);

/** A request to act somewhere is never shown as a template, even if its command looks like one. */
export function templateDraftOf(approval: Approval): BotTemplateDraft | null {
  const { surface, toolAction, mcpElicitation, command } = approval;
  return isKnownSurface(surface) || toolAction || mcpElicitation ? null : parseBotTemplateRecord(command);
}

/** Labels for a draft, which the user saves or discards rather than allows. */
export const DRAFT_LABELS: Partial<Record<SettledOutcome, MessageId>> = {
  granted: text.saved,
  refused: text.discarded,
};

type Resolution = { resolution: 'denied' } | { resolution: 'approved'; approvedCommand: string };

interface TemplateApprovalCardProps {
  entry: SendMessageEntry;
  requestId: string;
  draft: BotTemplateDraft;
}

/** A Bot's request to make a template of itself, which the user reviews and edits in a dialog. */
export function TemplateApprovalCard({ entry, requestId, draft }: TemplateApprovalCardProps) {
  const say = useTranslate();
  const { source } = useClient();
  const plan: AnswerPlan<Resolution, 'auto-review', Resolution> = {
    area: TEMPLATES_AREA,
    given: 'auto-review',
    whenStale: 'expired',
    choiceOf: ({ resolution }) => resolution,
    decide: (wish) => wish,
    send: (wish, target) =>
      outcomeOfCall(
        source.resolveAutoReviewApproval({ ...target, ...wish, requestId, approvalPlatform: 'desktop' }),
        wish.resolution,
      ),
  };
  const answer = useAnswer(entry, plan);
  // Never opens by itself: it would take the focus, and a user who types on would save the template unread.
  const [isOpen, setOpen] = useState(false);
  const [edited, setEdited, forgetEdited] = useTypedForm(`template-draft:${requestId}`, draft);
  const isSaving = answer.choice === 'approved';

  async function resolve(resolution: Resolution) {
    const outcome = await answer.answer(resolution);
    if (outcome?.kind === 'landed') forgetEdited();
  }

  return (
    <>
      <RequestCard
        icon="shapes-square-circle"
        title={say(text.waitsForReview)}
        answer={answer}
        actions={
          <>
            <AnswerButton
              answer={answer}
              choice="approved"
              variant="primary"
              aria-haspopup="dialog"
              onAnswer={() => setOpen(true)}
            >
              {say(text.review)}
            </AnswerButton>
            <AnswerButton
              answer={answer}
              choice="denied"
              variant="ghost"
              onAnswer={() => void resolve({ resolution: 'denied' })}
            >
              {say(text.discard)}
            </AnswerButton>
          </>
        }
      >
        <RequestText>
          <bdi>{visibleLineOf(edited.name.trim() || draft.name)}</bdi>
        </RequestText>
      </RequestCard>
      {isOpen && (
        <DraftDialog
          draft={edited}
          isSubmitting={isSaving && answer.phase === 'running'}
          submitFailed={isSaving && answer.phase === 'open'}
          onEdit={setEdited}
          onClose={() => setOpen(false)}
          onSubmit={(value) =>
            void resolve({ resolution: 'approved', approvedCommand: commandOfDraft(value) })
          }
        />
      )}
    </>
  );
}
