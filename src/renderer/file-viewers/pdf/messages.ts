import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  loadingPdf: 'Loading PDF…',
  pdfTooLarge: 'PDF too large to preview',
  pdfTooLargeDetail: 'This PDF is too large to preview here. Download it to open in your PDF reader.',
  pdfFailed: "Couldn't render this PDF",
  pdfLocked: 'It’s protected by a password. Download it to open it in your PDF reader.',
  pdfDynamicForm: 'It’s a form that only some PDF readers can show. Download it to open it there.',
  pageFailed: 'This page can’t be shown.',
  pdfPages: 'Pages of {name}',
  page: 'Page {page, plural, other {#}}',
  pageOf: 'Page {page, plural, other {#}} of {total, plural, other {#}}',
  smaller: 'Smaller',
  larger: 'Larger',
  zoom: '{percent, plural, other {#}}%',
});
