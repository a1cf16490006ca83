import type { Texts } from '../../../../foundation/messages/texts.ts';
import { BUILTIN_SKILL_IDS } from '../../../../foundation/model/bots/builtinSkills.ts';
import type { ReferenceType } from '../../../client/rich-text/referenceNodes.ts';
import { type PersonalBotChoice, pickPersonalBotTarget } from '../../../client/roster/personalBot.ts';
import { text } from './messages.ts';

const SKILL_REFERENCE: ReferenceType = 'workflowReference';

export interface UsageReviewRequest {
  prompt: string;
  richText: string;
  conversationNamePrompt: string;
}

/** Asks a Bot what uses the most. */
export function buildUsageReviewRequest({ say }: Texts): UsageReviewRequest {
  const prompt = say(text.reviewPrompt);
  const skill = {
    type: SKILL_REFERENCE,
    attrs: { id: BUILTIN_SKILL_IDS.usageReview, label: say(text.reviewSkill) },
  };
  const content = [skill, { type: 'text', text: ` ${prompt}` }];
  return {
    prompt,
    richText: JSON.stringify({ type: 'doc', content: [{ type: 'paragraph', content }] }),
    conversationNamePrompt: say(text.reviewName),
  };
}

/** The user's own Bot, and no other: a review is none of a team's business. */
export const usageReviewTarget = (choice: Omit<PersonalBotChoice, 'fallback'>) =>
  pickPersonalBotTarget({ ...choice, fallback: 'none' });
