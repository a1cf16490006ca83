import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  building: 'Building page…',
  deleted: 'Page deleted',
  no3d: 'This computer can’t show 3D graphics',
});
