import type { Question } from '../../contract/system.ts';

export type AskedQuestion = Omit<Question, 'over'>;
export const ANSWER_CHANNEL = 'tamb-question-answer';
