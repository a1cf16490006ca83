import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  devices: 'Your devices',
  others: 'Other computers',
  thisComputer: 'This computer',
  connected: 'Connected',
  lastSeen: 'Last seen {date}',
  removedHere: 'This computer was removed. Restart Orvo Bot to add it back.',
  executionHere: 'Execution on this computer',
  executionOn: 'Execution on {name}',
  alwaysCovers: 'Also for anyone in your Bots’ group chats',

  labelFor: 'Computer label for {name}',
  renameHere: 'Rename this computer, {name}',
  rename: 'Rename {name}',
  save: 'Save',
  badLabel: 'Enter a label between 1 and {limit, plural, one {# character} other {# characters}}',

  remove: 'Remove',
  removeNamed: 'Remove {name}',
  removeTitle: 'Remove “{name}”?',
  removeDetail: 'Orvo Bot can no longer run tasks on this computer. Restarting Orvo Bot on it adds it back.',
  notRemoved: 'Couldn’t remove it. Try again.',
  storage_off: 'Your privacy settings don’t allow changes to the list of computers.',
  rate_limited: 'Too many computers were removed just now. Try again in a few minutes.',
  not_found: 'This computer is no longer on your account.',
  not_removable: 'This computer can’t be removed.',
});
