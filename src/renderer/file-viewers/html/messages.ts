import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  htmlView: { text: 'View', context: 'how a page is shown' },
  htmlPreview: 'Preview',
  htmlSource: 'Source',
  loadingPage: 'Loading page…',
  pageNotShown: 'This page can’t be shown. Here is its source.',
  pageIncomplete: 'Parts of this page come from the internet. A preview leaves them out.',
});
