import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  loadingSheet: 'Loading spreadsheet…',
  sheetFailed: "Couldn't read this spreadsheet",
  sheetEmpty: 'This sheet is empty',
  sheets: 'Sheets',
  rows: '{rows, plural, one {# row} other {# rows}}',
  rowsShown: '{rows, plural, one {# row} other {# rows}} · first {shown, plural, other {#}} shown',
});
