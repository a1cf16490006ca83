import { agentId, flag, nonEmptyText } from '../../../foundation/validate/namedValidators.ts';
import { forPerson, inBackground } from '../methodDeclaration.ts';
import type { LearningPrompt, TeachRecordingStatus } from '../teachRecording.ts';

export const teachingMethods = {
  startTeachRecording: forPerson<TeachRecordingStatus>({ servedBy: 'box' }).args({ agentId }),
  /** A recording that is saved leaves a learning prompt. */
  stopTeachRecording: forPerson<TeachRecordingStatus>({ servedBy: 'box' }).args({ agentId, save: flag }),
  getTeachRecordingStatus: forPerson<TeachRecordingStatus>().noArgs,
  /** The box offers a prompt again until it is confirmed. */
  takeTeachLearningPrompts: inBackground<LearningPrompt[]>({ servedBy: 'box' }).args({ agentId }),
  confirmTeachLearningPrompt: forPerson<null>().args({ promptId: nonEmptyText }),
};
