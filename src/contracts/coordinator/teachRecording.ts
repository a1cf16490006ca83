import { choice, nonEmptyText } from '../../foundation/validate/namedValidators.ts';
import { type Checked, rpcArray, rpcNullable, rpcObject } from '../../foundation/validate/rpcValidator.ts';

export const teachRecordingStatus = rpcObject({
  state: choice('idle', 'recording'),
  agentId: rpcNullable(nonEmptyText),
});
/** Whether the box records what the user shows a Bot. It records for one at a time. */
export type TeachRecordingStatus = Checked<typeof teachRecordingStatus>;

const learningPrompt = rpcObject({ promptId: nonEmptyText, prompt: nonEmptyText });
export const learningPrompts = rpcArray(learningPrompt);
/** Asks a Bot to learn from a recording. */
export type LearningPrompt = Checked<typeof learningPrompt>;
