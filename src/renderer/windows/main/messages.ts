import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const messages = defineMessages({ starting: 'Starting' });
