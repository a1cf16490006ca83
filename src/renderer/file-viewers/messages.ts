import { defineMessages } from '../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  close: 'Close',
  downloadFile: 'Download file',
  download: 'Download',
  retry: 'Retry',
  findInFile: 'Find in file',
  loadingFile: 'Loading file…',
  couldNotRead: "Couldn't read file",
  unavailable: 'File unavailable',
  notAvailable: 'Preview not available',
  notAvailableDetail: 'This file can’t be previewed here. Download it to open it in another app.',
  tooLarge: 'File too large to preview',
  tooLargeDetail: 'This file is too large to preview here. Download it to open it in another app.',
  startOnly: 'Showing the start of this file',
});
