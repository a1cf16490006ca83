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

  loadingDocument: 'Loading document…',
  documentTooLarge: 'Document too large to preview',
  documentTooLargeDetail: 'This document is too large to preview here. Download it to open it in Word.',
  documentNotAvailableDetail: "This document can't be previewed here. Download it to open it in Word.",

  loadingSheet: 'Loading spreadsheet…',
  sheetFailed: "Couldn't read this spreadsheet",
  sheetEmpty: 'This sheet is empty',
  sheets: 'Sheets',
  rows: '{rows, plural, one {# row} other {# rows}}',
  rowsShown: '{rows, plural, one {# row} other {# rows}} · first {shown, plural, other {#}} shown',

  jsonTree: 'Contents of {name}',
  listSize: '[ {count, plural, other {#}} ]',
  objectSize: "'{' {count, plural, other {#}} '}'",
  more: '{count, plural, other {# more}}',
});
