import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const messages = defineMessages({
  pickAvatar: 'Choose a picture',
  imageUnusable: 'This picture can’t be used. Choose a PNG, JPEG, WebP, GIF or BMP file.',
  missingDescription: 'Describe the picture first.',
  generationBlocked: 'This picture can’t be made. Try another description.',
  generationRestricted: 'Your account can’t generate pictures.',
  generationBusy: 'Too many pictures are being made. Try again in a moment.',
  generationFailed: 'The picture couldn’t be made. Try again.',
  saveFile: 'Save file',
});
