import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  computer: 'Computer',
  botsComputer: "Bot's computer",
  asleep: 'Asleep',
  waking: 'Waking up…',
  awake: 'Awake',
  offline: 'Offline',
  unreachable: 'Unreachable',
  connecting: 'Connecting…',
});
