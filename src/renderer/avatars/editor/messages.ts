import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  title: 'Edit avatar',
  chooseImage: 'Choose an image…',
  removePicture: 'Remove picture',
  describe: 'Or describe a picture',
  describeExample: 'A fox with round glasses',
  generate: 'Generate',
  generating: 'Generating your picture. If you close this, it’s saved when it’s ready.',
  cropArea: 'Visible part of the picture. Drag it, or use the arrow keys.',
  zoom: 'Zoom',
  discard: 'Discard this picture',
  cancel: 'Cancel',
  save: 'Save',
  notLoaded: 'That image could not be loaded',
  notExported: 'Could not export the avatar',
});
