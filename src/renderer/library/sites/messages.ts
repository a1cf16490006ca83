import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  changes: 'Changes',
  publishing: 'Publishing…',
  publishFailed: 'Failed',
  unpublished: 'Unpublished',
  republish: 'Republish',
  publishSettings: 'Publish settings',
  siteActions: 'Site',
  openInBrowser: 'Open in browser',
  openSource: 'Open source code',
  unpublish: 'Unpublish',
  copied: 'Copied',
  siteUnpublished: 'This site was unpublished',
  siteFailed: 'Couldn’t load this site',
  retry: 'Retry',
  back: 'Back',
});
