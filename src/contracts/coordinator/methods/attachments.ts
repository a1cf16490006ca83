import { forPerson } from '../methodDeclaration.ts';

export const attachmentMethods = {
  uploadAttachment: forPerson().anyRecord,
  uploadAttachmentChunk: forPerson().anyRecord,
  readAttachmentImage: forPerson().anyRecord,
  readAttachmentText: forPerson().anyRecord,
  readAttachmentChunk: forPerson().anyRecord,
};
