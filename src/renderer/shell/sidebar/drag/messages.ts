import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  dropToPin: 'Drop here to pin',
  pickedUp: 'Picked up {name}',
  over: '{name} is over {target}',
  overNothing: '{name} is not over a drop zone',
  droppedOn: 'Dropped {name} on {target}',
  dropped: 'Dropped {name}',
  canceled: 'Canceled dragging {name}',
});
