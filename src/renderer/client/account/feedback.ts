import type { FeedbackReport, VoiceCallRating } from '../../../foundation/model/accounts/feedbackReport.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { createStaleGuard } from '../../../foundation/tasks/staleGuard.ts';
import { areJsonValuesEqual } from '../../../foundation/validate/json.ts';
import { captureError } from '../../platform/errorReports.ts';
import type { DesktopClient } from '../transport/desktopClient.ts';

export type Feedback = { message: string; conversationId?: string } & (
  | { kind: 'general'; wantsResponse?: boolean; includeDiagnostics?: boolean }
  | { kind: 'voice-call'; voiceCall: VoiceCallRating }
);

/** Until the host has said otherwise, privacy mode counts as on. */
export type FeedbackDialogState = { kind: 'closed' } | { kind: 'open'; isPrivacyModeOff: boolean };

export interface FeedbackDialogStore {
  snapshots: CellView<FeedbackDialogState>;
  open(): void;
  close(): void;
  /** Sending the same again after a failure repeats the submission, so that it counts once. */
  submit(feedback: Feedback): ReturnType<DesktopClient['submitFeedback']>;
  reset(): void;
  dispose(): void;
}

const reportOf = (feedback: Feedback, of: { accountSlot: string; submissionId: string }): FeedbackReport =>
  feedback.kind === 'general'
    ? { ...feedback, ...of, includeDiagnostics: feedback.includeDiagnostics === true }
    : { ...feedback, ...of };

function reportExpected(error: unknown): void {
  if (!(error instanceof ClientError)) throw error;
  captureError(error, { area: 'feedback', level: 'warning' });
}

export function createFeedbackDialogStore({
  desktop,
  getAccountSlot,
}: {
  desktop: Pick<DesktopClient, 'getMivrenPrivacyModeEnabled' | 'submitFeedback'>;
  getAccountSlot(): string | null;
}): FeedbackDialogStore {
  const state = createCell<FeedbackDialogState>({ kind: 'closed' }, { name: 'feedback-dialog' });
  const privacyChecks = createStaleGuard();
  let unanswered: FeedbackReport | null = null;
  let isDisposed = false;

  const close = () => {
    unanswered = null;
    privacyChecks.invalidate();
    state.set({ kind: 'closed' });
  };
  const submissionOf = (feedback: Feedback, accountSlot: string) => {
    const repeated = unanswered && reportOf(feedback, { accountSlot, submissionId: unanswered.submissionId });
    return repeated && areJsonValuesEqual(repeated, unanswered)
      ? repeated
      : reportOf(feedback, { accountSlot, submissionId: crypto.randomUUID() });
  };

  return {
    snapshots: state,
    open() {
      if (isDisposed || state.get().kind === 'open') return;
      state.set({ kind: 'open', isPrivacyModeOff: false });
      const isStale = privacyChecks.supersede();
      void desktop.getMivrenPrivacyModeEnabled().then((isEnabled) => {
        if (!isEnabled && !isStale()) state.set({ kind: 'open', isPrivacyModeOff: true });
      }, reportExpected);
    },
    close,
    async submit(feedback) {
      const accountSlot = getAccountSlot();
      if (accountSlot === null) return { ok: false, code: 'not-signed-in' };
      const submission = submissionOf(feedback, accountSlot);
      unanswered = submission;
      try {
        const answer = await desktop.submitFeedback(submission);
        if (answer.ok && unanswered === submission) unanswered = null;
        return answer;
      } catch (error) {
        reportExpected(error);
        return { ok: false, code: 'unavailable' };
      }
    },
    reset: close,
    dispose() {
      isDisposed = true;
      close();
    },
  };
}
