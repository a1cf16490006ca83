import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  loading: 'Loading…',

  viewer: 'Media viewer',
  position: '{position, plural, other {#}} of {total, plural, other {#}}',
  previous: 'Previous',
  next: 'Next',
  close: 'Close',
  copyImage: 'Copy image',
  markUpImage: 'Mark up image',
  imageCopied: 'Image copied',
  copyFailed: 'Couldn’t copy the image',
  notShown: 'Couldn’t show this file',
  notShownDetail: 'It may be damaged, or no longer there.',
  downloadInstead: 'This file can’t be previewed here. Download it to open it in another app.',

  noPicture: 'This file has sound, but no picture that can be shown here',
});
