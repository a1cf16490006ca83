import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  singleFlight: 'The computer is already being updated or rebuilt.',
  updateRefused: 'The computer can’t be updated right now.',
  rebuildRefused: 'The computer can’t be rebuilt right now.',
  rateLimited: 'The computer was rebuilt a moment ago. Try again in a few minutes.',
  storeNotDurable: 'The computer’s files aren’t saved yet. Try again in a few minutes.',
  botsWorking: 'The update was postponed, because a Bot is still working.',
  diskFull: 'The update was postponed, because the computer has too little free space.',
  untrackable: 'The rebuild has started, but its progress can’t be shown.',
  failed: 'The rebuild didn’t finish.',
});
