import {
  DraftsAndApprovalsMethods,
  OrvoBotFeedbackAction,
  OrvoBotLabelerQuestionAction,
} from '../../proto/duzaziru/v1/drafts_and_approvals_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { checkedCommands } from '../gateway/command.ts';
import type { CloudArea } from '../parts.ts';
import { Refused } from '../world/refused.ts';
import { answerLabeler, type LabelerAction, labeler } from './labeler.ts';
import { react, toggleReaction } from './reactions.ts';
import { feedback, type Vote, vote } from './votes.ts';

/** What the user thinks of what a Bot said. */
export const feedbackArea = (): CloudArea => ({
  commands: checkedCommands({
    reactToMessage({ emoji, ...place }, { account }) {
      toggleReaction(account, place, emoji);
      return null;
    },
    voteFeedback({ action, ...place }, { account }) {
      vote(account, place, action);
      return null;
    },
  }),
  methods: [
    backendMethods('OrvoBotService', DraftsAndApprovalsMethods, {
      reactToOrvoBotMessage: (request, context) =>
        refusalOf(() => toggleReaction(callerOf(context), request, request.emoji)),
      voteOrvoBotFeedback: (request, context) =>
        refusalOf(() => vote(callerOf(context), request, named(votes, request.action))),
      answerOrvoBotLabelerQuestion: (request, context) =>
        refusalOf(() =>
          answerLabeler(callerOf(context), request, named(labelerActions, request.action), request.answerId),
        ),
    }),
  ],
  scripts: { 'Reactions and feedback': { react, feedback, labeler } },
});

/** These calls succeed, and carry the refusal in their answer. */
function refusalOf(act: () => void) {
  try {
    act();
    return {};
  } catch (error) {
    if (!(error instanceof Refused)) throw error;
    return { refusal: { failureCode: error.failureCode ?? '', message: error.message } };
  }
}

function named<Name>(names: Readonly<Record<number, Name>>, action: number): Name {
  const name = names[action];
  if (name === undefined) throw new Refused('invalid', 'The action is missing.', 'entry/invalid-action');
  return name;
}

const votes: Record<number, Vote> = {
  [OrvoBotFeedbackAction.UP]: 'up',
  [OrvoBotFeedbackAction.DOWN]: 'down',
  [OrvoBotFeedbackAction.SUBMIT]: 'submit',
  [OrvoBotFeedbackAction.REVERT]: 'revert',
};

const labelerActions: Record<number, LabelerAction> = {
  [OrvoBotLabelerQuestionAction.ANSWER]: 'answer',
  [OrvoBotLabelerQuestionAction.DISMISS]: 'dismiss',
  [OrvoBotLabelerQuestionAction.STOP_ASKING]: 'stop_asking',
  [OrvoBotLabelerQuestionAction.UNDO]: 'undo',
};
