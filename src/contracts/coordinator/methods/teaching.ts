import { agentId, flag, nonEmptyText } from '../../../foundation/validate/namedValidators.ts';
import { forPerson, inBackground } from '../methodDeclaration.ts';
import type { LearningPrompt, TeachRecordingStatus } from '../teachRecording.ts';

/** The status tells what becomes of a command that is given up. */
const command = forPerson<TeachRecordingStatus>({ servedBy: 'box', timeoutMs: 60_000 });

export const teachingMethods = {
  startTeachRecording: command.args({ agentId }),
  /** A recording that is saved leaves a learning prompt. */
  stopTeachRecording: command.args({ agentId, save: flag }),
  getTeachRecordingStatus: forPerson<TeachRecordingStatus>().noArgs,
  /** The box offers a prompt again until it is confirmed. */
  takeTeachLearningPrompts: inBackground<LearningPrompt[]>({ servedBy: 'box' }).args({ agentId }),
  confirmTeachLearningPrompt: forPerson<null>().args({ promptId: nonEmptyText }),
};
