import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  loginChanged: 'Someone changed this login in the meantime. Close it, and open it again.',
});
