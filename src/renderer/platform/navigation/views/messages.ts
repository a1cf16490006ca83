import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  viewFailed: 'This view failed to load.',
  layoutFailed: 'This layout failed to load.',
  retry: 'Retry',
});
