import { forPerson, inBackground } from '../methodDeclaration.ts';

export const teachingMethods = {
  startTeachRecording: forPerson().anyRecord,
  stopTeachRecording: forPerson().anyRecord,
  confirmTeachLearningPrompt: forPerson().anyRecord,
  getTeachRecordingStatus: forPerson().anyRecord,
  takeTeachLearningPrompts: inBackground().anyRecord,
};
