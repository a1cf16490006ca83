import { defineMessages } from '../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  sendTooLong: 'It is too long. Shorten it, or send it in parts.',
  sendAgentUnavailable: '{name} is no longer available.',
  sendTaskUnavailable: 'This task is no longer available.',
  sendStoreFull: '{name} has no room for more files. Remove some, and try again.',
  sendFilesTooLarge: 'Too large to upload: {files}',
  sendFileTooLarge: 'A file is too large to upload.',
  sendFileMissing: 'A file is no longer on this computer. Remove the files, and add them again.',
  sendUploadFailed: 'Its files couldn’t be uploaded. Try again.',
  sendNotSaved: 'It couldn’t be saved on this computer. Is the disk full?',
  sendRefused: 'The server refused it. {reason}',
  sendFailed: 'It couldn’t be sent. Try again in a moment.',
});
