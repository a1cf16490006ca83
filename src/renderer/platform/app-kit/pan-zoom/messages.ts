import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  zoomIn: 'Zoom in',
  zoomOut: 'Zoom out',
});
