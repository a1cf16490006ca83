import { useRef, useState } from 'react';
import { type BotTemplateDraft, commandOfDraft } from '../../../foundation/model/bots/botTemplate.ts';
import { SettledLine } from '../../chat/answers/SettledLine.tsx';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { useShowToast } from '../../client/notices/Toasts.tsx';
import { TEMPLATES_AREA } from '../../client/templates/templateReads.ts';
import { useClient } from '../../client/useClient.tsx';
import { captureError } from '../../platform/errorReports.ts';
import { lazyModule } from '../../platform/lazyModule.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

const DraftDialog = lazyModule(() => import('./draft/BotTemplateDraftDialog.tsx')).component(
  (module) => module.BotTemplateDraftDialog,
);

interface TemplateApprovalCardProps {
  entryId: string;
  requestId: string;
  draft: BotTemplateDraft;
}

/** A Bot's request to make a template of itself, which the user reviews and edits in a dialog. */
export function TemplateApprovalCard({ entryId, requestId, draft }: TemplateApprovalCardProps) {
  const say = useTranslate();
  const showToast = useShowToast();
  const { source } = useClient();
  const { agentId, sessionId } = useTranscriptInteractions();
  const [phase, setPhase] = useState<'ready' | 'submitting' | 'failed' | 'resolved'>('ready');
  /** Stays set after an answer has arrived: a request is resolved once. */
  const isAnswering = useRef(false);

  async function resolve(approved: BotTemplateDraft | null) {
    if (isAnswering.current) return;
    isAnswering.current = true;
    if (approved) setPhase('submitting');
    try {
      await source.resolveAutoReviewApproval({
        agentId,
        entryId,
        requestId,
        approvalPlatform: 'desktop',
        ...(approved
          ? { resolution: 'approved', approvedCommand: commandOfDraft(approved) }
          : { resolution: 'denied' }),
        ...(sessionId && { sessionId }),
      });
      setPhase('resolved');
    } catch (error) {
      captureError(error, { area: TEMPLATES_AREA });
      isAnswering.current = false;
      if (approved) setPhase('failed');
      else showToast({ kind: 'error', text: say(text.denyFailed) });
    }
  }

  return (
    <>
      <SettledLine outcome="waiting" label={say(text.waitsForReview)} detail={draft.name} />
      {phase !== 'resolved' && (
        <DraftDialog
          draft={draft}
          isSubmitting={phase === 'submitting'}
          submitFailed={phase === 'failed'}
          onClose={() => void resolve(null)}
          onSubmit={(edited) => void resolve(edited)}
        />
      )}
    </>
  );
}
