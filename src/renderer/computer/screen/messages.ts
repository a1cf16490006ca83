import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  waking: 'Waking up…',
  settingUp: 'Setting up…',
  asleep: 'The computer is asleep',
  unreachable: 'Couldn’t reach the screen',
  onDevice: 'This Bot works on this computer',
  retry: 'Retry',

  computerOf: '{name}’s computer',
  screenOf: '{name}’s screen',
  open: 'Open {name}’s computer',
  away: 'The computer sleeps while you’re away. It wakes when you’re back.',
  loading: 'Opening {name}’s screen…',
  unavailable: 'Couldn’t reach {name}’s screen',
  empty: 'There is no screen to show yet',
  downloading: 'Setting up the computer…',
  wake: 'Wake it up',

  inControl: 'You have control',
  watching: 'You’re watching',
  notConnected: 'Not connected',
  typeHint: 'Click the screen to type',
  leaveHint: 'Shift+Esc releases the keyboard',
  takeControl: 'Take control',
  stopControl: 'Stop controlling',
  handBack: 'Hand back to {name}',
  handBackFailed: 'Couldn’t hand the computer back. Try again.',
  steps: 'Steps',
  asksYou: '{name} asks you',
  close: 'Close',
  closeAndHandBack: 'Close and hand back',
});
