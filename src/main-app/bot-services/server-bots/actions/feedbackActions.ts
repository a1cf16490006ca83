import {
  DraftsAndApprovalsMethods,
  OrvoBotFeedbackAction as Vote,
  OrvoBotLabelerQuestionAction as LabelerAction,
} from '../../../../proto/duzaziru/v1/drafts_and_approvals_pb.js';
import type { OrvoBotHarnessRefusal } from '../../../../proto/duzaziru/v1/shared_pb.js';
import { serviceOf } from '../../../../proto/serviceOf.ts';
import { botClient } from '../../clients/botClient.ts';
import { refusedAction } from './actionFailure.ts';
import { checkedRequests } from './checkedRequests.ts';

const FeedbackService = serviceOf('duzaziru.v1.OrvoBotService', DraftsAndApprovalsMethods);

const VOTES = { up: Vote.UP, down: Vote.DOWN, submit: Vote.SUBMIT, revert: Vote.REVERT };
const LABELER_ACTIONS = {
  answer: LabelerAction.ANSWER,
  dismiss: LabelerAction.DISMISS,
  stop_asking: LabelerAction.STOP_ASKING,
  undo: LabelerAction.UNDO,
};

/** What the user thinks of what a Bot said. */
export const feedbackActions = checkedRequests({
  // A reaction toggles, so one whose answer is lost is never sent again.
  async reactToMessage(reaction, { access }) {
    const { service, callOptions } = botClient(FeedbackService, { access });
    return unlessRefused(await service().reactToOrvoBotMessage(reaction, callOptions));
  },
  async voteFeedback({ action, ...vote }, { access }) {
    const { service, callOptions } = botClient(FeedbackService, { access });
    return unlessRefused(
      await service().voteOrvoBotFeedback({ ...vote, action: VOTES[action] }, callOptions),
    );
  },
  async answerLabelerQuestion({ action = 'answer', answer, ...question }, { access }) {
    const { service, callOptions } = botClient(FeedbackService, { access });
    const answerId = typeof answer === 'string' ? answer : '';
    const request = { ...question, action: LABELER_ACTIONS[action], answerId };
    return unlessRefused(await service().answerOrvoBotLabelerQuestion(request, callOptions));
  },
});

/** These calls succeed, and carry the refusal in their answer. */
function unlessRefused({ refusal }: { refusal?: OrvoBotHarnessRefusal | undefined }): null {
  if (refusal) throw refusedAction(refusal.message, refusal.failureCode || null);
  return null;
}
