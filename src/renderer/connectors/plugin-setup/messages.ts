import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  setUp: 'Set up {name}',
  setUpLead: 'It needs a few details from you.',
  addPlugin: 'Add plugin',
  adding: 'Adding',
  save: 'Save',
  saving: 'Saving',
  cancel: 'Cancel',
  fieldRequired: 'This field is required.',
  fieldNumber: 'This has to be a number.',
  fieldStored: 'Stored. Leave it empty to keep it.',
  unsupportedFields: 'Set these where you made the plugin: {keys}',
});
