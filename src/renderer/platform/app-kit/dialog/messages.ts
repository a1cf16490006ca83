import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  close: 'Close',
  cancel: 'Cancel',
  ok: { text: 'OK', context: 'closes a message that asks for nothing' },
  failed: 'That didn’t work. Nothing was changed.',
});
