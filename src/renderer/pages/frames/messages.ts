import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  building: 'Building page…',
  deleted: 'Page deleted',
  no3d: 'This computer can’t draw in 3D',
});
