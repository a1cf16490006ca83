import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  moreActions: 'More actions',
  moreActionsFor: 'More actions for {title}',
  preview: 'Preview',
  showMore: 'Show more',
});
