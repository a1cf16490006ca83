import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  nameEmpty: 'Enter a name.',
  nameLong: 'A name can have up to {ORVO_BOT_SECRET_NAME_MAX_LENGTH} characters.',
  nameFormat: 'Use capital letters, digits and underscores, and begin with a letter.',
  nameReserved: '{0} is reserved. Choose another name.',
  prefixReserved: 'Names that begin with {0} are reserved.',
  sandboxReserved: 'Names that contain {marker} are reserved.',
  valueEmpty: 'Enter a value.',
  valueShort: 'A value needs at least {ORVO_BOT_SECRET_VALUE_MIN_LENGTH} characters.',
  valueLong: 'A value can be up to {ORVO_BOT_SECRET_VALUE_MAX_KIB} KiB long.',
});
