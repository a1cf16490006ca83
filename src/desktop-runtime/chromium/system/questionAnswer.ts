import type { Question } from '../../contract/system.ts';

export interface AskedQuestion extends Omit<Question, 'over'> {
  /** Adds a text field that begins with this. */
  text?: string;
}

export type Answer = { button: number; text: string };
export const ANSWER_CHANNEL = 'tamb-question-answer';
