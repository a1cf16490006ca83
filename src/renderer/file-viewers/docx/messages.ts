import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  loadingDocument: 'Loading document…',
  documentTooLarge: 'Document too large to preview',
  documentTooLargeDetail: 'This document is too large to preview here. Download it to open it in Word.',
  documentNotAvailableDetail: "This document can't be previewed here. Download it to open it in Word.",
});
