import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({ nobodyFound: 'Nobody by that name' });
